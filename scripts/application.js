import { spawn } from "node:child_process";
import { PROJECT } from "./project.js";

/**
 * Opens the built application in a folder, against a platform on this machine.
 * @param {string} folder
 * @param {{ name: "electron" | "chromium", program: string }} runtime
 * @param {string} origin
 */
export function openApplication(folder, { name, program }, origin) {
  const isRoot = process.getuid?.() === 0;
  const [command, ...args] =
    name === "electron"
      ? [program, ...(isRoot ? ["--no-sandbox"] : []), folder]
      : [process.execPath, `${folder}/host/main-on-chromium.js`];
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
