/*
 * Bundles one module with Vite in memory and returns the code as a single string, without writing
 * files.
 */
import { resolve } from "node:path";

const root = resolve(import.meta.dirname, "../..");

/** Builds one script for a page, from a path in this project. */
export async function buildPageScript(path: string): Promise<string> {
  // Imported on the first call, so that loading this module does not load Vite.
  const { build } = await import("vite");
  const built = await build({
    configFile: false,
    root,
    logLevel: "warn",
    build: {
      write: false,
      copyPublicDir: false,
      target: "chrome140",
      rolldownOptions: { input: resolve(root, path), output: { format: "iife" } },
    },
  });
  // Vite may return one result or a list of them. A watcher has no output and ends in the error
  // below.
  const [result] = [built].flat();
  const [chunk] = result && "output" in result ? result.output : [];
  if (chunk?.type !== "chunk") throw new Error(`${path} could not be built`);
  return chunk.code;
}
