import { randomUUID } from "node:crypto";
import {
  closeSync,
  fstatSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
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
  const remove = () => rmSync(path, { force: true });
  removeLeftovers(path);
  return {
    read() {
      let file: number;
      try {
        file = openSync(path, "r");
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
    },
    replace: (content) => replaceFile(path, content),
    remove,
    discard() {
      try {
        remove();
      } catch {
        // The application has to open all the same.
      }
    },
  };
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
    renameSync(temporaryPath, path);
  } finally {
    rmSync(temporaryPath, { force: true });
  }
}
