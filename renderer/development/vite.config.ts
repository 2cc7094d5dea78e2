import { join } from "node:path";
import tailwindcss from "@tailwindcss/vite";
import { getConfig } from "@tanstack/router-generator";
import { tanstackRouter } from "@tanstack/router-plugin/vite";
import react from "@vitejs/plugin-react";
import { defaultAllowedOrigins, defineConfig, type Plugin } from "vite";

const renderer = join(import.meta.dirname, "..");
const project = join(renderer, "..");

/** Lets open pages follow a changed text as they stand. Left alone, Vite would load them anew. */
const liveTexts: Plugin = {
  name: "live-texts",
  transformIndexHtml: () => [{ tag: "script", attrs: { type: "module", src: "/renderer/development/live-texts.ts" } }],
  async hotUpdate({ file, read }) {
    const [, locale] = /\/locales\/(?:screens\.)?([\w-]+)[/.].*json$/.exec(file) ?? [];
    if (!locale) return undefined;
    const { hot, moduleGraph } = this.environment;
    hot.send("texts-changed", { locale, texts: JSON.parse(await read()) });
    const frame = moduleGraph.getModulesByFile(`${project}/dashboard-app/routes/screens/locale-root-layout.tsx`);
    return [...(frame ?? [])];
  },
};

/**
 * The pages' code for `npm run dev`, module by module and as it stands. The platform and the host serve the pages themselves,
 * so their origins may ask for it.
 */
export default defineConfig({
  // Tailwind names every source file to Vite, which takes seconds for files outside of this folder.
  root: project,
  publicDir: "renderer/public",
  cacheDir: ".cache/vite",
  plugins: [tanstackRouter(getConfig({}, renderer)), react(), tailwindcss(), liveTexts],
  optimizeDeps: { entries: ["renderer/{web,main_window}/main.ts"] },
  server: {
    watch: { ignored: ["**/.{build,cache,tanstack,types}/**"] },
    cors: { origin: [defaultAllowedOrigins, "trovela-dashboard://app", "https://app.trovela-dashboard.invalid"] },
  },
});
