/** What file pickers offer for an import. */
export const CSV_FILE_ACCEPT = ".csv,text/csv";

export type CsvImportErrorCode = "file-too-large" | "too-many-rows" | "malformed" | "empty";

/** Why an uploaded list cannot be taken; `limit` says what was exceeded, in bytes or data rows. */
export class CsvImportError extends Error {
  override name = "CsvImportError";
  constructor(
    readonly code: CsvImportErrorCode,
    message: string,
    readonly limit?: number,
  ) {
    super(message);
  }
}

export type ParsedCsv = { header: string[]; rows: string[][] };

const KIB = 1024;
const MIB = 1_048_576;

export function formatByteLimit(bytes: number): string {
  if (bytes % MIB === 0) return `${bytes / MIB} MiB`;
  return bytes % KIB === 0 ? `${bytes / KIB} KiB` : `${bytes} bytes`;
}

export async function readCsvFile(file: Blob, maxBytes: number): Promise<string> {
  if (file.size > maxBytes) {
    throw new CsvImportError("file-too-large", `CSV file must be ${formatByteLimit(maxBytes)} or smaller`, maxBytes);
  }
  const bytes = await file.arrayBuffer();
  const [first, second] = new Uint8Array(bytes, 0, Math.min(2, bytes.byteLength));
  // What spreadsheet programs call "Unicode text" begins with one of these marks.
  if (first === 0xff && second === 0xfe) return new TextDecoder("utf-16le").decode(bytes);
  if (first === 0xfe && second === 0xff) return new TextDecoder("utf-16be").decode(bytes);
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    // What spreadsheet programs call just "CSV".
    return new TextDecoder("windows-1252").decode(bytes);
  }
}

/** Splits comma-separated text; rows without content don't count. */
export function parseCsv(text: string, maxDataRows: number): ParsedCsv {
  const [head = ""] = text.trimStart().split(/[\r\n]/, 1);
  // What spreadsheet programs call "Unicode text" has tabs instead.
  const separator = head.includes("\t") && !head.includes(",") ? "\t" : ",";
  const accepted: string[][] = [];
  let row: string[] = [];
  let field = "";
  let isQuoted = false;

  const endField = () => {
    row.push(field.trim());
    field = "";
  };
  const endRow = () => {
    endField();
    if (row.some((cell) => cell !== "")) {
      if (accepted.length > maxDataRows) {
        throw new CsvImportError("too-many-rows", `CSV cannot contain more than ${maxDataRows} data rows`, maxDataRows);
      }
      accepted.push(row);
    }
    row = [];
  };

  for (let index = 0; index < text.length; index += 1) {
    const character = text[index];
    if (character === '"') {
      if (isQuoted && text[index + 1] === '"') {
        field += '"';
        index += 1;
      } else {
        isQuoted = !isQuoted;
      }
    } else if (isQuoted) {
      field += character;
    } else if (character === separator) {
      endField();
    } else if (character === "\n" || character === "\r") {
      if (character === "\r" && text[index + 1] === "\n") index += 1;
      endRow();
    } else {
      field += character;
    }
  }
  if (isQuoted) throw new CsvImportError("malformed", "Malformed CSV: unterminated quoted field");
  endRow();

  const [header, ...rows] = accepted;
  if (!header) throw new CsvImportError("empty", "Empty CSV");
  return { header, rows };
}
