import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { Plugin } from "vite";

const FOLDER = join(import.meta.dirname, "web/files");

/**
 * Adds what only browsers ask for: the worker that shows notices, and pictures of the chat with support. The page's comments
 * are for whoever writes it.
 */
export function webFiles(): Plugin {
  return {
    name: "web-files",
    transformIndexHtml: (html) => html.replace(/<!--.*?-->\s*/gs, ""),
    generateBundle() {
      for (const entry of readdirSync(FOLDER, { recursive: true, withFileTypes: true })) {
        if (!entry.isFile()) continue;
        const path = join(entry.parentPath, entry.name);
        this.emitFile({ type: "asset", fileName: path.slice(FOLDER.length + 1), source: readFileSync(path) });
      }
    },
  };
}
