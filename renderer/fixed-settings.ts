import { type Plugin, runnerImport } from "vite";

/**
 * Checks the settings in a module when the pages are built, and gives the pages the finished values. They are read before
 * anything else: between the thousands of modules of a build, a busy machine would not get to them in time.
 */
export function fixedSettings(path: string): Plugin {
  let values = "";
  return {
    name: "fixed-settings",
    async buildStart() {
      const { module, dependencies } = await runnerImport<Record<string, unknown>>(path, { configFile: false });
      for (const dependency of dependencies) this.addWatchFile(dependency);
      values = Object.entries(module)
        .map(([name, value]) => `export const ${name} = ${JSON.stringify(value)};`)
        .join("\n");
    },
    transform: {
      // As a text, the path would be a pattern, in which brackets have a meaning.
      filter: { id: /\/(desktop|web)-config\.ts$/ },
      handler: () => values,
    },
  };
}
