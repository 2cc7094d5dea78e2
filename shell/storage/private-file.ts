import { randomUUID } from "node:crypto";
import {
  closeSync,
  fstatSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { dirname } from "node:path";

/** A file that only this user can read and that is always whole: the old content or the new one. */
export type PrivateFile = {
  /** Null when there is no such file. Fails when it is larger than it may be. */
  read(): Buffer | null;
  replace(content: Buffer | string): void;
  remove(): void;
};

export function privateFile(path: string, maxBytes: number): PrivateFile {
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
    remove: () => rmSync(path, { force: true }),
  };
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
