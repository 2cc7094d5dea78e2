import { spawn } from "node:child_process";
import { setTimeout } from "node:timers/promises";
import { buildApplication, generateCode } from "./build.js";
import { buildPlatform, startPlatform } from "./platform.js";
import { BUILT_APP, PROJECT } from "./project.js";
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
  const application = openApplication(runtime, platform.origin);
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

/**
 * @param {Awaited<ReturnType<typeof chooseRuntime>>} runtime
 * @param {string} origin
 */
function openApplication({ name, program }, origin) {
  const isRoot = process.getuid?.() === 0;
  const [command, ...args] =
    name === "electron"
      ? [program, ...(isRoot ? ["--no-sandbox"] : []), BUILT_APP]
      : [process.execPath, `${BUILT_APP}/host/main-on-chromium.js`];
  return spawn(command, args, {
    cwd: PROJECT,
    stdio: "inherit",
    env: {
      ...process.env,
      ...(name === "chromium" && { CHROMIUM_PATH: program }),
      TROVELA_DESKTOP_API_URL: origin,
      TROVELA_DESKTOP_AUTH_URL: origin,
      TROVELA_DESKTOP_GATEWAY_URL: `${origin.replace("http", "ws")}/ws`,
    },
  });
}

try {
  await start();
} catch (error) {
  console.error(error instanceof SetupError ? error.message : error);
  process.exit(1);
}
