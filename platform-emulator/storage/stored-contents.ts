/*
 * Keeps a map of bytes on disk, one file per id, with the id as file name. Without a state file,
 * reading gives an empty map and writing does nothing.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/** The bytes of the platform's files lie in a folder beside its saved state. */
export const contentsFolder = (stateFile: string) => `${stateFile}.files`;

export function readContents(stateFile?: string): Map<string, Uint8Array> {
  const folder = stateFile && contentsFolder(stateFile);
  if (!folder || !existsSync(folder)) return new Map();
  return new Map(readdirSync(folder).map((id) => [id, readFileSync(join(folder, id))]));
}

export function writeContents(stateFile: string | undefined, contents: ReadonlyMap<string, Uint8Array>): void {
  if (!stateFile) return;
  const folder = contentsFolder(stateFile);
  // Clears the folder first; otherwise ids that have left the map would come back with the next
  // read.
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  for (const [id, bytes] of contents) writeFileSync(join(folder, id), bytes, { mode: 0o600 });
}
