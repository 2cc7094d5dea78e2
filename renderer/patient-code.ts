import { join } from "node:path";
import type { Plugin } from "vite";

const LOAD_CODE = join(import.meta.dirname, "web/load-code.ts");

/** Lets browsers wait for late code while the network is away, in place of Vite's own way to load it. */
export function patientCode(): Plugin {
  return {
    name: "patient-code",
    enforce: "pre",
    load: {
      filter: { id: /^\0vite\/preload-helper\.js$/ },
      handler: () => `
        import { loadCode } from ${JSON.stringify(LOAD_CODE)};
        export { loadCode as __vitePreload };
        export const __vitePreloadThunk = (load, files) => loadCode(load, files).then((read) => read?.());
      `,
    },
  };
}
