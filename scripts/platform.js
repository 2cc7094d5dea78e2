import { spawn } from "node:child_process";
import { createServer } from "node:net";
import { dirname } from "node:path";
import { BUILT_PLATFORM, PROJECT } from "./project.js";
import { whenStale } from "./stale.js";

const USUAL_PORT = 4310;
const READY = /The platform answers at (\S+)/;

/**
 * Bundles the platform's back end, which then starts in a third of the time.
 * @returns {Promise<unknown>}
 */
export function buildPlatform() {
  return whenStale({
    name: "platform",
    sources: ["package-lock.json", "scripts", "sdk", "auth-config", "platform-emulator"],
    makes: ["platform-emulator/.built/main.js"],
    async work() {
      const { build } = await import("vite");
      await build({
        configFile: false,
        root: PROJECT,
        logLevel: "warn",
        // Vite builds pages there, and the passkey library needs its own order of loading.
        ssr: { noExternal: true, external: ["vite", "@simplewebauthn/server"] },
        build: {
          ssr: "platform-emulator/main.ts",
          outDir: dirname(BUILT_PLATFORM),
          emptyOutDir: true,
          copyPublicDir: false,
          minify: false,
          target: "node20",
          // Modules look for files beside them.
          rolldownOptions: { output: { chunkFileNames: "[name]-[hash].js" } },
        },
      });
    },
  });
}

/**
 * Starts the platform's back end on this machine. Requests may come at once; they wait until it is ready.
 * @param {string[]} args
 * @param {{ program?: string[], environment?: Record<string, string> }} [options] another program than the bundled one
 */
export async function startPlatform(args, { program = [BUILT_PLATFORM], environment = {} } = {}) {
  const port = process.env.TROVELA_PLATFORM_PORT ?? ((await isFree(USUAL_PORT)) ? USUAL_PORT : 0);
  const child = spawn(process.execPath, [...program, ...args], {
    cwd: PROJECT,
    env: { ...process.env, ...environment, TROVELA_PLATFORM_PORT: String(port) },
    stdio: ["ignore", "pipe", "inherit"],
  });
  // Whatever ends this process, the platform writes down its state and ends too.
  process.once("exit", () => child.kill("SIGTERM"));
  const ended = new Promise((resolve) => child.once("exit", resolve));
  const origin = await new Promise((resolve, reject) => {
    let output = "";
    child.stdout.on("data", (text) => {
      process.stdout.write(text);
      output += text;
      const [, address] = READY.exec(output) ?? [];
      if (address) resolve(address);
    });
    ended.then(() => reject(new Error("The platform did not start.")));
  });
  return {
    /** @type {string} */
    origin,
    async stop() {
      child.kill("SIGTERM");
      await ended;
    },
  };
}

/** @param {number} port */
function isFree(port) {
  return new Promise((resolve) => {
    const server = createServer();
    server.once("error", () => resolve(false));
    server.listen(port, "127.0.0.1", () => server.close(() => resolve(true)));
  });
}
