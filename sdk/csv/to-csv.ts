export type CsvCell = string | number | bigint | boolean | null | undefined;

/**
 * Where spreadsheet programs would run a text as a formula: at its beginning, and behind whatever some of them take for the end
 * of a cell, also with quotation marks between.
 */
const FORMULA_START = /^(?=[=+\-@\t\r])|(?<=[;,\t\r\n]"*)(?=[=+\-@])/g;

function writeCell(cell: CsvCell, separator: string): string {
  if (cell === null || cell === undefined) return "";
  if (typeof cell !== "string") return String(cell);
  const text = cell.replace(FORMULA_START, "'");
  const needsQuotes = [separator, '"', "\r", "\n"].some((mark) => text.includes(mark));
  return needsQuotes ? `"${text.replaceAll('"', '""')}"` : text;
}

/** Rows as a file that spreadsheet programs open directly. */
export function toCsv(rows: readonly (readonly CsvCell[])[], separator = ";"): string {
  const lines = rows.map((row) => `${row.map((cell) => writeCell(cell, separator)).join(separator)}\r\n`);
  return `\uFEFF${lines.join("")}`;
}
