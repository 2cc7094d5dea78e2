import { setTimeout } from "node:timers/promises";
import { openApplication } from "./application.js";
import { buildApplication, generateCode } from "./build.js";
import { buildPlatform, startPlatform } from "./platform.js";
import { BUILT_APP } from "./project.js";
import { chooseRuntime, hasDisplay } from "./runtime.js";
import { installPackages, SetupError } from "./setup.js";

const START_MS = 5_000;

/** Opens the application against the platform's stand-in. With `--fresh` the platform begins from its first state. */
async function start() {
  await installPackages();
  const [runtime] = await Promise.all([chooseRuntime(), generateCode()]);
  const [platform] = await Promise.all([
    buildPlatform().then(() => startPlatform(process.argv.includes("--fresh") ? ["--fresh"] : [])),
    buildApplication(runtime.name),
  ]);
  // Ctrl+C reaches the application too; it ends first, then the platform.
  for (const signal of ["SIGINT", "SIGTERM"]) process.on(signal, () => application.kill("SIGTERM"));
  const application = openApplication(BUILT_APP, runtime, platform.origin);
  const ended = new Promise((resolve) => application.once("exit", resolve));
  // Where the application is open already, a second start says so and ends, and its address with it.
  const hasStarted = await Promise.race([ended.then(() => false), setTimeout(START_MS, true, { ref: false })]);
  if (hasStarted) {
    console.log(
      hasDisplay
        ? `The application opens on ${runtime.name === "electron" ? "Electron" : "Chromium"} (${runtime.program}).`
        : `There is no display: the application runs unseen on Chromium (${runtime.program}).\n` +
            `Any browser shows the same dashboard at ${platform.origin}/`,
    );
  }
  const code = await ended;
  await platform.stop();
  process.exitCode = code ?? 0;
}

try {
  await start();
} catch (error) {
  console.error(error instanceof SetupError ? error.message : error);
  process.exit(1);
}
