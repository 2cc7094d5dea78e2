import { createHash } from "node:crypto";
import { mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { inProject } from "./project.js";

/**
 * Does a piece of work only when its sources have changed since it was last done, or what it made is gone.
 * @param {{ name: string, sources: string[], makes: string[], work: () => Promise<unknown> }} task
 * @returns {Promise<boolean>} whether there was anything to do
 */
export async function whenStale({ name, sources, makes, work }) {
  const stamp = inProject(".cache", "built", name);
  const state = fingerprint(sources.map((path) => inProject(path)));
  if (read(stamp) === state && makes.every((path) => statSync(inProject(path), { throwIfNoEntry: false })))
    return false;
  await work();
  mkdirSync(dirname(stamp), { recursive: true });
  writeFileSync(stamp, state);
  return true;
}

/** @param {string[]} paths */
function fingerprint(paths) {
  const hash = createHash("sha256");
  for (const path of paths) addTo(hash, path);
  return hash.digest("hex");
}

/**
 * Size and time of change tell enough, and reading thousands of files would take longer than building.
 * @param {import("node:crypto").Hash} hash
 * @param {string} path
 */
function addTo(hash, path) {
  const found = statSync(path, { throwIfNoEntry: false });
  if (!found) return;
  if (found.isFile()) {
    hash.update(`${path}:${found.size}:${found.mtimeMs}\n`);
    return;
  }
  for (const name of readdirSync(path).sort())
    if (name !== "node_modules" && name !== ".built") addTo(hash, join(path, name));
}

/** @param {string} path */
function read(path) {
  try {
    return readFileSync(path, "utf8");
  } catch {
    return null;
  }
}
