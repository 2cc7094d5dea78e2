import { type Plugin, runnerImport } from "vite";

const SETTINGS = `${import.meta.dirname}/main_window/desktop-config.ts`;

/**
 * Checks the desktop's settings when the pages are built, and gives the pages the finished values. They are read before anything
 * else: between the thousands of modules of a build, a busy machine would not get to them in time.
 */
export function fixedSettings(): Plugin {
  let values = "";
  return {
    name: "fixed-settings",
    async buildStart() {
      const { module, dependencies } = await runnerImport<Record<string, unknown>>(SETTINGS, { configFile: false });
      for (const path of dependencies) this.addWatchFile(path);
      values = Object.entries(module)
        .map(([name, value]) => `export const ${name} = ${JSON.stringify(value)};`)
        .join("\n");
    },
    transform: {
      filter: { id: /\/desktop-config\.ts$/ },
      handler: () => values,
    },
  };
}
