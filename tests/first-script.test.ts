/*
 * Adds up the compressed size of the scripts the first list needs and fails when they reach the
 * limit. It reads the packed assets from disk, so the app must have been built before.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { brotliCompressSync } from "node:zlib";
import { expect, it } from "vitest";

const assets = join(import.meta.dirname, "../.build/app/renderer/main_window/assets");
const LIMIT_KB = 220;

/** The files that `renderer/vite.config.ts` packs for the first list, and what these import at once. */
function firstFiles(): string[] {
  const found = new Set<string>();
  const add = (name: string) => {
    // Files that import each other would otherwise recurse without end, and shared ones would be
    // counted twice.
    if (found.has(name)) return;
    found.add(name);
    const code = readFileSync(join(assets, name), "utf8");
    // Finds static imports such as from"./a.js". A dynamic import("./a.js") has a bracket after
    // the word and does not match, as it loads later.
    for (const [, imported = ""] of code.matchAll(/(?:from|import)\s*["`]\.\/([\w.-]+\.js)["`]/g)) add(imported);
  };
  readdirSync(assets)
    .filter((name) => /^first-.*\.js$/.test(name))
    .forEach(add);
  return [...found];
}

it("shows the first list with little script", () => {
  const files = firstFiles().map((name) => {
    return { name, kilobytes: brotliCompressSync(readFileSync(join(assets, name))).length / 1000 };
  });
  const total = files.reduce((sum, { kilobytes }) => sum + kilobytes, 0);
  const parts = files.sort((one, other) => other.kilobytes - one.kilobytes);
  const list = parts.map(({ name, kilobytes }) => `${kilobytes.toFixed(1)} KB ${name}`).join("\n");
  // If the names changed and nothing were found, the total would be 0 and pass.
  expect(files.length).toBeGreaterThanOrEqual(3);
  expect(total, `Something that could load late comes with the first list:\n${list}\n`).toBeLessThan(LIMIT_KB);
});
