import { startPlatform } from "./index";

const port = Number(process.env.TROVELA_PLATFORM_PORT ?? 4310);
const platform = await startPlatform({ port });
console.log(`The platform answers at ${platform.origin}`);

for (const signal of ["SIGINT", "SIGTERM"] as const) {
  process.once(signal, async () => {
    await platform.stop();
    process.exit(0);
  });
}
