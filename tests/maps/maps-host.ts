/*
 * Builds the test page beside it with Vite into the folder of a plain desktop host, and returns
 * that host's main file.
 */
import { join } from "node:path";
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { build } from "vite";
import { buildPlainPageHost } from "../desktop/plain-page-host";

const project = join(import.meta.dirname, "../..");

/** Builds the host around the page of this folder. Gives the host's main file. */
export async function buildMapsHost(): Promise<string> {
  const main = buildPlainPageHost("maps-test", "");
  // The project's own Vite configuration is left out, so plugins and public folder are named here.
  // The output lies outside the root, where Vite empties a folder only when told to.
  await build({
    configFile: false,
    logLevel: "warn",
    root: join(import.meta.dirname, "page"),
    publicDir: join(project, "renderer/public"),
    plugins: [react(), tailwindcss()],
    build: {
      outDir: join(project, ".build/maps-test/renderer/main_window"),
      emptyOutDir: true,
      assetsInlineLimit: 0,
      minify: false,
      target: "chrome140",
      chunkSizeWarningLimit: 4000,
    },
  });
  return main;
}
