/*
 * Turns the bytes of a spreadsheet or a text file into rows of cells, then recognises by the heads
 * in the first row whether they list vehicles or customers. Both kinds of file end as plain arrays
 * of strings, so the recognition is the same for them. Cells are then picked by the position of
 * their head, and rows without any identifying value are dropped and counted.
 */
import { strFromU8, unzipSync } from "fflate";
import { dateStyles, shownDate } from "./sheet-dates";

/** Column heads by which lists of vehicles and customers are known, in German and English. */
const VEHICLE_HEADS = {
  licensePlate: /^(kennzeichen|(licen[cs]e )?plate|registration)$/,
  typeText: /^((fahrzeug)?typ|(vehicle )?type|art)$/,
  brand: /^(marke|hersteller|brand|make)$/,
  model: /^(modell|model)$/,
  color: /^(farbe|colou?r)$/,
  year: /^(baujahr|jahr|year)$/,
};
const CUSTOMER_HEADS = {
  name: /^(name|firma|kunde|company|customer)$/,
  contactName: /^(ansprechpartner(in)?|kontakt|contact( name)?)$/,
  email: /^(e-?mail)$/,
  phone: /^(telefon|phone)$/,
  street: /^(straße|strasse|anschrift|street|address)$/,
  postalCode: /^(plz|postleitzahl|postcode|zip)$/,
  city: /^(ort|stadt|city|town)$/,
  country: /^(land|country)$/,
};

type Cells = Record<string, string | null>;
export type ReadList = { kind: "vehicles" | "customers"; rows: (Cells & { row: number })[]; skippedRows: number };

/** The rows of a spreadsheet file's first sheet. */
export function readSheetRows(bytes: Uint8Array): string[][] {
  const files = unzipSync(bytes);
  // A part that the archive lacks reads as empty text. Without a first sheet there are thus no
  // rows, and readList returns undefined instead of throwing.
  const xml = (name: string) => (files[name] ? strFromU8(files[name]) : "");
  const textOf = (markup: string) =>
    [...markup.matchAll(/<t[^>]*>([^<]*)<\/t>/g)]
      .map(([, text = ""]) => text)
      .join("")
      .replace(
        /&(lt|gt|quot|apos|amp);/g,
        (_, name: string) => ({ lt: "<", gt: ">", quot: '"', apos: "'" })[name] ?? "&",
      );
  // Cells of type "s" hold only a position in this list, so empty entries must keep their place.
  const shared = [...xml("xl/sharedStrings.xml").matchAll(/<si>(.*?)<\/si>/gs)].map(([, item = ""]) => textOf(item));
  const isDate = dateStyles(xml("xl/styles.xml"));
  return [...xml("xl/worksheets/sheet1.xml").matchAll(/<row[^>]*>(.*?)<\/row>/gs)].map(([, row = ""]) => {
    const cells: string[] = [];
    for (const [, attributes = "", content = ""] of row.matchAll(/<c ([^>]*?)(?:\/>|>(.*?)<\/c>)/gs)) {
      const column = /r="([A-Z]+)/.exec(attributes)?.[1] ?? "A";
      // Column letters count in base 26 from A = 1: "A" gives 0 and "AB" gives 1 * 26 + 2 - 1 =
      // 27.
      const index = [...column].reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0) - 1;
      const value = /<v>([^<]*)<\/v>/.exec(content)?.[1] ?? textOf(content);
      const type = /\bt="(\w+)"/.exec(attributes)?.[1] ?? "n";
      const isDay = type === "n" && isDate[Number(/\bs="(\d+)"/.exec(attributes)?.[1])];
      cells[index] = type === "s" ? (shared[Number(value)] ?? "") : isDay ? shownDate(value) : value;
    }
    // Empty cells may be absent from the markup and leave holes in the array. Array.from visits
    // holes too, so a row with only A and C gets an empty text for B.
    return Array.from(cells, (cell) => cell ?? "");
  });
}

/** The text of a list. What spreadsheet programs call just "CSV" is written as on old Windows machines. */
export function readListText(bytes: Uint8Array): string {
  try {
    // With fatal, bytes that aren't UTF-8 throw instead of turning into replacement signs. UTF-8
    // has to come first, since windows-1252 accepts any bytes.
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder("windows-1252").decode(bytes);
  }
}

/** German programs write semicolons. */
export function readTextRows(text: string): string[][] {
  const [head = ""] = text.split(/\r?\n/, 1);
  const separator = head.split(";").length > head.split(",").length ? ";" : ",";
  // Each match takes a separator and the cell after it, which is why one is put in front of every
  // line. "a;;b" is read as ";a;;b" and gives a, an empty cell and b. Separators inside quotes
  // stay part of the cell.
  const cell = new RegExp(`${separator}(?:"((?:[^"]|"")*)"|([^${separator}]*))`, "g");
  return text
    .replace(/^\uFEFF/, "")
    .split(/\r?\n/)
    .filter((line) => line.trim())
    .map((line) =>
      [...`${separator}${line}`.matchAll(cell)].map(([, quoted, plain = ""]) =>
        (quoted ?? plain).replaceAll('""', '"').trim(),
      ),
    );
}

/** Understands a list by its column heads. Nothing for a file that is no such list; throws for one that cannot be read. */
export function readList(bytes: Uint8Array, isSpreadsheet: boolean): ReadList | undefined {
  const [heads = [], ...lines] = isSpreadsheet ? readSheetRows(bytes) : readTextRows(readListText(bytes));
  const columnsOf = (patterns: Record<string, RegExp>) =>
    Object.entries(patterns).map(([name, head]) => {
      return [name, heads.findIndex((text) => head.test(text.trim().toLowerCase()))] as const;
    });
  const vehicles = columnsOf(VEHICLE_HEADS);
  const customers = columnsOf(CUSTOMER_HEADS);
  const found = (columns: typeof vehicles) => columns.filter(([, index]) => index >= 0).length;
  // When both kinds match equally many heads, the list counts as vehicles.
  const kind = found(vehicles) >= found(customers) ? "vehicles" : "customers";
  const columns = kind === "vehicles" ? vehicles : customers;
  const key = kind === "vehicles" ? ["licensePlate", "typeText", "brand"] : ["name"];
  // One known head alone could stand in any table, so at least two are needed.
  if (found(columns) < 2) return undefined;
  // The head is row 1, so the first line after it is row 2. A head that wasn't found has the index
  // -1, which gives null for its cells.
  const rows = lines.map((line, index) => ({
    ...Object.fromEntries(columns.map(([name, column]) => [name, line[column]?.trim() || null])),
    row: index + 2,
  })) as (Cells & { row: number })[];
  // A vehicle needs a plate, a type or a brand, and a customer a name; other values alone don't
  // keep a row.
  const usable = rows.filter((row) => key.some((name) => row[name]));
  return { kind, rows: usable, skippedRows: rows.length - usable.length };
}
