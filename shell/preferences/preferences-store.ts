import { readFileSync } from "node:fs";
import { writeJsonFileAtomically } from "./atomic-file";
import { type DesktopPreferences, normalizeDesktopPreferences } from "./preferences";

export type PreferencesStore = {
  get(): Readonly<DesktopPreferences>;
  /** Changes the given fields and writes the file. */
  update(changes: Partial<DesktopPreferences>): void;
};

/** The host's own small settings, read once and held in memory. */
export function openPreferencesStore(path: string): PreferencesStore {
  let current = normalizeDesktopPreferences(readJsonFile(path));
  return {
    get: () => current,
    update(changes) {
      current = { ...current, ...changes };
      writeJsonFileAtomically(path, current);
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
