import { rmSync } from "node:fs";
import { serveMapFrame, startDriverApps, startPlatform } from "./index";
import { contentsFolder } from "./storage/stored-contents";

const port = Number(process.env.TROVELA_PLATFORM_PORT ?? 4310);
const stateFile = ".platform-state.json";
const isFresh = process.argv.includes("--fresh");
const seed = process.argv.includes("--large") ? "large" : "usual";
if (isFresh) for (const path of [stateFile, contentsFolder(stateFile)]) rmSync(path, { recursive: true, force: true });

const platform = await startPlatform({ port, seed, stateFile: seed === "large" ? undefined : stateFile });
const stopDriverApps = startDriverApps(platform);
const stopMapFrame = await serveMapFrame().catch((error) => {
  console.warn("No maps for browsers, another program has their port:", error.message);
});
console.log(`The platform answers at ${platform.origin}`);

for (const signal of ["SIGINT", "SIGTERM"] as const) {
  process.once(signal, async () => {
    stopDriverApps();
    stopMapFrame?.();
    await platform.stop();
    process.exit(0);
  });
}
