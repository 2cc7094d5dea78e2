import { rmSync } from "node:fs";
import type { FrontDoor } from "./http/front-door";
import { startDriverApps, startPlatform } from "./index";
import { contentsFolder } from "./storage/stored-contents";

const STATE_FILE = ".platform-state.json";

/** Runs the platform until the process is told to end. `--fresh` forgets its last state, `--large` begins with a lot. */
export async function runPlatform(door: FrontDoor, args: readonly string[]): Promise<void> {
  if (args.includes("--fresh")) {
    for (const path of [STATE_FILE, contentsFolder(STATE_FILE)]) rmSync(path, { recursive: true, force: true });
  }
  const isLarge = args.includes("--large");
  const platform = await startPlatform({
    door,
    seed: isLarge ? "large" : "usual",
    stateFile: isLarge ? undefined : STATE_FILE,
  });
  const stopDriverApps = startDriverApps(platform);

  for (const signal of ["SIGINT", "SIGTERM"] as const) {
    process.once(signal, async () => {
      stopDriverApps();
      await platform.stop();
      process.exit(0);
    });
  }
}
