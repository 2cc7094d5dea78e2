export type CsvCell = string | number | bigint | boolean | null | undefined;

/** Spreadsheet programs run a text that begins like this as a formula. */
const FORMULA_START = /^[=+\-@\t\r]/;

function writeCell(cell: CsvCell, separator: string): string {
  if (cell === null || cell === undefined) return "";
  if (typeof cell !== "string") return String(cell);
  const text = FORMULA_START.test(cell) ? `'${cell}` : cell;
  const needsQuotes = [separator, '"', "\r", "\n"].some((mark) => text.includes(mark));
  return needsQuotes ? `"${text.replaceAll('"', '""')}"` : text;
}

/** Rows as a file that spreadsheet programs open directly. */
export function toCsv(rows: readonly (readonly CsvCell[])[], separator = ";"): string {
  const lines = rows.map((row) => `${row.map((cell) => writeCell(cell, separator)).join(separator)}\r\n`);
  return `\uFEFF${lines.join("")}`;
}
