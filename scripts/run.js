import { spawn } from "node:child_process";
import { delimiter } from "node:path";
import { inProject, PROJECT } from "./project.js";

/** The packages' own programs come first, also for those that they call. */
const PATH = [inProject("node_modules", ".bin"), process.env.PATH].join(delimiter);

/**
 * Runs a program in the project and keeps what it says.
 * @param {string} program
 * @param {string[]} args
 * @param {{ environment?: Record<string, string>, isShown?: boolean }} [options]
 * @returns {Promise<{ code: number, output: string }>}
 */
export function run(program, args, { environment = {}, isShown = false } = {}) {
  return new Promise((resolve) => {
    const child = spawn(program, args, {
      cwd: PROJECT,
      env: { ...process.env, PATH, ...environment },
      stdio: isShown ? "inherit" : ["ignore", "pipe", "pipe"],
      shell: process.platform === "win32",
    });
    let output = "";
    for (const stream of [child.stdout, child.stderr]) {
      stream?.on("data", (text) => {
        output += text;
      });
    }
    child.on("error", (error) => resolve({ code: 1, output: `${output}${error.message}\n` }));
    child.on("close", (code) => resolve({ code: code ?? 1, output }));
  });
}

/**
 * Runs one of the packages' own programs and fails with its output.
 * @param {string} name
 * @param {string[]} args
 */
export async function runPackageProgram(name, ...args) {
  const { code, output } = await run(name, args, { environment: { NODE_ENV: "production" } });
  if (code !== 0) throw new Error(`${name} ${args.join(" ")}\n${output}`);
}
