import { randomUUID } from "node:crypto";
import {
  closeSync,
  existsSync,
  fstatSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from "node:fs";
import { basename, dirname, join } from "node:path";

/** A file that only this user can read and that is always whole: the old content or the new one. */
export type PrivateFile = {
  /** Null when there is no such file. Fails when it is larger than it may be. */
  read(): Buffer | null;
  replace(content: Buffer | string): void;
  remove(): void;
  /** Removes what is of no use. Where something holds the file for now, it stays, and nobody may read it. */
  discard(): void;
};

export function privateFile(path: string, maxBytes: number): PrivateFile {
  /** Stands beside a file that should be gone, and that another program would neither let go nor let be emptied. */
  const removedMark = `${path}.removed`;

  function remove(): void {
    try {
      onceFree(path, () => rmSync(path, { force: true }));
      rmSync(removedMark, { force: true });
    } catch (error) {
      try {
        truncateSync(path);
      } catch {
        markRemoved(error);
      }
    }
  }

  function markRemoved(cause: unknown): void {
    try {
      writeFileSync(removedMark, "", { mode: 0o600 });
    } catch {
      throw cause;
    }
  }

  function discard(): void {
    try {
      remove();
    } catch {
      // The application has to open all the same.
    }
  }

  removeLeftovers(path);
  return {
    read() {
      const content = existsSync(removedMark) ? Buffer.alloc(0) : readWhole(path, maxBytes);
      if (content?.length !== 0) return content;
      discard();
      return null;
    },
    replace(content) {
      replaceFile(path, content);
      rmSync(removedMark, { force: true });
    },
    remove,
    discard,
  };
}

function readWhole(path: string, maxBytes: number): Buffer | null {
  let file: number;
  try {
    file = onceFree(path, () => openSync(path, "r"), READING_PATIENCE_MS);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return null;
    throw error;
  }
  try {
    const status = fstatSync(file);
    if (!status.isFile() || status.size > maxBytes) throw new Error("The file is not one of this application");
    return readFileSync(file);
  } finally {
    closeSync(file);
  }
}

/** A write that was cut off leaves its new file behind. */
function removeLeftovers(path: string): void {
  const folder = dirname(path);
  try {
    for (const name of readdirSync(folder)) {
      if (name.startsWith(`${basename(path)}.`) && name.endsWith(".tmp")) rmSync(join(folder, name), { force: true });
    }
  } catch {
    // At the first start there is no folder yet.
  }
}

/** Writes a new file beside the old one and moves it there, so that whoever reads never meets half of it. */
export function replaceFile(path: string, content: Buffer | string): void {
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
  const temporaryPath = `${path}.${process.pid}.${randomUUID()}.tmp`;
  try {
    const file = openSync(temporaryPath, "wx", 0o600);
    try {
      writeFileSync(file, content);
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    onceFree(path, () => renameSync(temporaryPath, path));
  } finally {
    rmSync(temporaryPath, { force: true });
  }
}

const HELD_CODES = new Set(["EPERM", "EACCES", "EBUSY"]);
/** The application stands still meanwhile. */
const PATIENCE_MS = 500;
/** Files are read before there is a window. What can't be read then is lost: the sign-in, or what somebody has typed. */
const READING_PATIENCE_MS = 3_000;
const LONGEST_PAUSE_MS = 160;
const heldInVain = new Set<string>();

/**
 * A virus scanner, a backup or an indexer has a file open for a moment, and Windows then refuses to read, move or delete it.
 * After a wait in vain nobody waits for this file again before it was free once: drafts are written with every letter.
 *
 * @internal
 */
export function onceFree<Result>(path: string, work: () => Result, patienceMs = PATIENCE_MS): Result {
  const end = performance.now() + patienceMs;
  for (let pauseMs = 10; ; pauseMs = Math.min(2 * pauseMs, LONGEST_PAUSE_MS)) {
    try {
      const result = work();
      heldInVain.delete(path);
      return result;
    } catch (error) {
      if (!HELD_CODES.has((error as NodeJS.ErrnoException).code ?? "")) throw error;
      if (performance.now() >= end) heldInVain.add(path);
      if (heldInVain.has(path)) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, pauseMs);
    }
  }
}
