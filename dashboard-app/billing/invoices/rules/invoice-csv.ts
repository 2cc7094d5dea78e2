/**
 * Turns the text of a CSV file into trimmed headers and rows of the same width, or throws an error
 * that says why it cannot. The separator is guessed from the first line, then a single pass over
 * the characters splits the cells, and the header and row checks run on the result. Cells of data
 * keep their surrounding spaces.
 */
const MAX_CHARACTERS = 2_000_000;
const MAX_ROWS = 500;
/**
 * The order settles ties: a first line with one semicolon and one comma is split at the semicolon.
 */
const DELIMITERS = [";", ",", "\t"] as const;

export type InvoiceCsv = { headers: string[]; rows: string[][] };

/** Reads a table as spreadsheet programs write it, whichever mark they put between its cells. */
export function parseInvoiceCsv(file: string): InvoiceCsv {
  if (file.length > MAX_CHARACTERS) throw new Error("CSV exceeds 2 MB.");
  // A byte order mark left in place would make the first cell non-empty, and a quote that opens it
  // would then be read as text.
  const text = file.replace(/^\uFEFF/, "");
  const [head = [], ...rows] = readRows(text, delimiterOf(text));
  const headers = head.map((cell) => cell.trim());
  // Headers are compared after trimming, so "a, a" is a duplicate. An empty file ends here too, as
  // its header has no cells.
  if (headers.length < 2 || headers.includes("") || new Set(headers).size < headers.length) {
    throw new Error("CSV requires unique column headers.");
  }
  if (rows.some((row) => row.length !== headers.length)) {
    throw new Error("CSV rows must have the same number of columns as the header.");
  }
  if (rows.length > MAX_ROWS) throw new Error("CSV may contain at most 500 rows.");
  return { headers, rows };
}

/** The mark that stands most often in the first line, outside quotes. */
function delimiterOf(text: string): string {
  const counts = new Map<string, number>(DELIMITERS.map((mark) => [mark, 0]));
  let isQuoted = false;
  for (const character of text) {
    // Two quotes in a row switch twice, so a literal quote changes nothing.
    if (character === '"') isQuoted = !isQuoted;
    else if (isQuoted) continue;
    else if (character === "\r" || character === "\n") break;
    else if (counts.has(character)) counts.set(character, (counts.get(character) ?? 0) + 1);
  }
  const most = Math.max(...counts.values());
  return most === 0 ? "," : (DELIMITERS.find((mark) => counts.get(mark) === most) ?? ",");
}

function readRows(text: string, delimiter: string): string[][] {
  const rows: string[][] = [];
  let row: string[] = [];
  let cell = "";
  /** Whether the cell is plain, within its quotes, or past them. */
  let state: "plain" | "quoted" | "closed" = "plain";

  const endCell = () => {
    row.push(cell);
    cell = "";
    state = "plain";
  };
  const endRow = () => {
    endCell();
    // A row of nothing but blank cells is dropped, such as a line with just spaces and separators.
    if (row.some((value) => value.trim())) rows.push(row);
    row = [];
    // The extra one is the header. Stopping here spares reading the rest of an overlong file.
    if (rows.length > MAX_ROWS + 1) throw new Error("CSV may contain at most 500 rows.");
  };

  for (let index = 0; index < text.length; index += 1) {
    const character = text[index] ?? "";
    if (state === "quoted") {
      if (character !== '"') cell += character;
      else if (text[index + 1] === '"') {
        // A doubled quote stands for one, and its second half is skipped so that it does not close
        // the cell.
        cell += '"';
        index += 1;
      } else state = "closed";
    } else if (character === delimiter) endCell();
    else if (character === "\r" || character === "\n") {
      if (character === "\r" && text[index + 1] === "\n") index += 1;
      endRow();
    } else if (state === "closed") throw new Error("Unexpected text after a quoted CSV field.");
    else if (character === '"' && cell === "") state = "quoted";
    else cell += character;
  }
  if (state === "quoted") throw new Error("Unclosed CSV quote.");
  // Takes in a last row without a line break. After a final line break nothing is pending, so no
  // row is added.
  if (cell || row.length > 0 || state === "closed") endRow();
  return rows;
}
