import { readFileSync } from "node:fs";
import { writeJsonFileAtomically } from "./atomic-file";
import { type DesktopPreferences, normalizeDesktopPreferences } from "./preferences";

export type PreferencesStore = {
  get(): Readonly<DesktopPreferences>;
  /** Changes the given fields and writes the file; the promise ends when it is written. */
  update(changes: Partial<DesktopPreferences>): Promise<void>;
};

/** The host's own small settings, read once and held in memory. */
export function openPreferencesStore(path: string): PreferencesStore {
  let current = normalizeDesktopPreferences(readJsonFile(path));
  // One after another, so that an older record never lands on a newer one.
  let written = Promise.resolve();
  return {
    get: () => current,
    update(changes) {
      const record = { ...current, ...changes };
      current = record;
      written = written.then(() => writeJsonFileAtomically(path, record));
      return written;
    },
  };
}

function readJsonFile(path: string): unknown {
  try {
    return JSON.parse(readFileSync(path, "utf8"));
  } catch {
    return undefined;
  }
}
