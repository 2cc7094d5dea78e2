import { downloadPresignedFile } from "#app/runtime";
import { openDocumentDownload, saveFile } from "./document-download";

/** More than this the page does not hold at once. */
const MAX_HELD_BYTES = 104_857_600;

/** Gives the user a file that the platform hands out. Large bundles are fetched by the system's browser. */
export async function saveDownload(file: { url: string; fileName: string; byteSize?: bigint }): Promise<void> {
  const { url, fileName, byteSize = 0n } = file;
  if (byteSize > MAX_HELD_BYTES) openDocumentDownload(url, fileName);
  else saveFile(await downloadPresignedFile(url, { maxBytes: MAX_HELD_BYTES }), fileName);
}
