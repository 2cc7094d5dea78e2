import { existsSync } from "node:fs";
import { join, resolve } from "node:path";
import { inProject, PROJECT } from "./project.js";

/**
 * Builds a host from its source folder: `main.ts`, and each window script that the folder holds as `<name>/main.ts`.
 * For Chromium, Electron's module is replaced by the stand-in.
 * @param {{ folder: string, entry?: string, outDir: string, runtime: "electron" | "chromium" }} options
 */
export async function buildHost({ folder, entry = "main.ts", outDir, runtime }) {
  const { build } = await import("vite");
  const shared = {
    configFile: /** @type {const} */ (false),
    root: PROJECT,
    logLevel: /** @type {const} */ ("warn"),
    define: { "process.env.NODE_ENV": '"production"' },
  };
  const output = { outDir, emptyOutDir: false, minify: false, copyPublicDir: false };

  const main = build({
    ...shared,
    resolve: { alias: runtime === "chromium" ? { electron: inProject("electron-on-chromium/index.ts") } : {} },
    ssr: { noExternal: true },
    build: {
      ...output,
      ssr: join(folder, entry),
      target: "node20",
      sourcemap: true,
      rolldownOptions: {
        external: runtime === "chromium" ? ["playwright-core", "ws"] : ["electron"],
        output: { entryFileNames: runtime === "chromium" ? "main-on-chromium.js" : "main.js", codeSplitting: false },
      },
    },
  });

  // Windows run their scripts in a sandbox, which takes a single CommonJS file.
  const scripts = ["bridge", "gateway-worker"].map((name) => ({ name, entry: join(folder, name, "main.ts") }));
  const builtScripts = scripts
    .filter(({ entry }) => existsSync(entry))
    .map(({ name, entry }) =>
      build({
        ...shared,
        ssr: { noExternal: true, target: "webworker" },
        build: {
          ...output,
          ssr: entry,
          target: "chrome140",
          rolldownOptions: {
            external: ["electron"],
            output: { format: "cjs", entryFileNames: `${name}.cjs`, codeSplitting: false },
          },
        },
      }),
    );
  await Promise.all([main, ...builtScripts]);
}

// By hand: node scripts/build-host.js <source folder> <output folder> [electron]
if (process.argv[1] === inProject("scripts", "build-host.js")) {
  const [folder = "shell", outDir = ".build/app/host", runtime] = process.argv.slice(2);
  await buildHost({
    folder: resolve(folder),
    outDir: resolve(outDir),
    runtime: runtime === "electron" ? "electron" : "chromium",
  });
}
