import type { FleetListImportRequest } from "#sdk/forms";

export const MAX_LIST_BYTES = 1_048_576;

const SPREADSHEET = "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet";

/** What the file picker offers. */
export const LIST_FILE_ACCEPT = `.csv,.xlsx,text/csv,${SPREADSHEET}`;

/** Systems name the kinds differently, so the file's ending counts as well. Nothing for other files. */
export function listMediaType({ name, type }: Pick<File, "name" | "type">): FleetListImportRequest["mediaType"] | null {
  if (/\.xlsx$/i.test(name) || type === SPREADSHEET) return SPREADSHEET;
  return /\.csv$/i.test(name) || type === "text/csv" ? "text/csv" : null;
}

const SLICE_BYTES = 32_768;

/** The bytes as text. A call takes only so many arguments, so they go in slices. */
export function toBase64(bytes: Uint8Array): string {
  let binary = "";
  for (let start = 0; start < bytes.length; start += SLICE_BYTES) {
    binary += String.fromCharCode(...bytes.subarray(start, start + SLICE_BYTES));
  }
  return btoa(binary);
}
