import { mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { onTestFinished } from "vitest";

/** A folder for one test, gone when it ends. */
export function createTemporaryFolder(): string {
  const path = mkdtempSync(join(tmpdir(), "trovela-host-"));
  onTestFinished(() => rmSync(path, { recursive: true, force: true }));
  return path;
}

/** Everything that anybody could read in a folder, as one text. */
export function readFolder(path: string): string {
  return readdirSync(path)
    .map((name) => `${name}\n${readFileSync(join(path, name), "latin1")}`)
    .join("\n");
}
