import { openFrontDoor } from "./http/front-door";

const door = await openFrontDoor(Number(process.env.TROVELA_PLATFORM_PORT ?? 4310));
console.log(`The platform answers at ${door.origin}`);
// The rest takes a moment to load. Whoever comes meanwhile waits.
const { runPlatform } = await import("./run-platform");
await runPlatform(door, process.argv);
