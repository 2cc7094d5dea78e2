import { replaceFile } from "#shell/storage";

/**
 * Replaces a file by a new one, or leaves it as it was. It is done on return: the last change often comes with the end of
 * the application, which waits for nothing. A failure is not reported, since nothing kept this way is worth a message.
 */
export function writeJsonFileAtomically(path: string, value: unknown): void {
  try {
    replaceFile(path, JSON.stringify(value));
  } catch {
    // The old file is still there.
  }
}
