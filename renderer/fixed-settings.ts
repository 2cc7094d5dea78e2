import { type Plugin, runnerImport } from "vite";

/** Checks the desktop's settings when the pages are built, and gives the pages the finished values. */
export function fixedSettings(): Plugin {
  return {
    name: "fixed-settings",
    transform: {
      filter: { id: /\/desktop-config\.ts$/ },
      async handler(_code, id) {
        const { module, dependencies } = await runnerImport<Record<string, unknown>>(id, { configFile: false });
        for (const path of dependencies) this.addWatchFile(path);
        return Object.entries(module)
          .map(([name, value]) => `export const ${name} = ${JSON.stringify(value)};`)
          .join("\n");
      },
    },
  };
}
