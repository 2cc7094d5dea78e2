/*
 * Describes the files of the fixture chats and builds the tables shown for the two CSV files. The
 * rows come from the same sheet and orders that the other fixtures use, so a preview agrees with
 * what its chat says.
 */
import type { AgentFilePreview } from "#sdk/agent";
import type { AgentOpenFile } from "../files/agent-files";
import { SHEET_HEAD, sheetRows } from "./fixture-drafts";
import { fixtureOrders } from "./fixture-orders";
import type { FixtureSetting } from "./fixture-setting";

export type FixtureTable = AgentFilePreview["table"];
type Sheet = FixtureTable["sheets"][number];
type Cell = Sheet["rows"][number]["cells"][number];

export const FIXTURE_FILES = {
  orders: { fileId: "file-orders", filename: "auftraege-sonnfeld.csv", mediaType: "text/csv", sizeBytes: 1_840 },
  deliveryNote: {
    fileId: "file-delivery-note",
    filename: "lieferschein-77120.pdf",
    mediaType: "application/pdf",
    sizeBytes: 96_280,
  },
  export: { fileId: "file-export", filename: "touren-morgen.csv", mediaType: "text/csv", sizeBytes: 1_204 },
} satisfies Record<string, AgentOpenFile>;

export function tableOf(name: string, rows: readonly (readonly Cell[])[]): FixtureTable {
  // The leading 0 gives an empty table zero columns, where `Math.max` of nothing would be
  // `-Infinity`.
  const columnCount = Math.max(0, ...rows.map((cells) => cells.length));
  const sheet = { name, columnCount, rows: rows.map((cells, at) => ({ row: at + 1, cells: [...cells] })) };
  return { sheets: [{ ...sheet, truncated: false }], dropsOnSave: false };
}

const texts = (cells: readonly string[]): Cell[] => cells.map((text) => ({ text }));

/** The tables that can be opened beside a chat, by their file. */
export function fixtureTables(setting: FixtureSetting): Map<string, FixtureTable> {
  // Column 3, counted from zero, is the date in `SHEET_HEAD`.
  const orders = sheetRows(setting).map((cells) =>
    cells.map((text, column): Cell => (column === 3 ? { text, kind: "date" } : { text })),
  );
  // The headings take row 1, so three orders fill rows 2 to 4 and the formula reads
  // `=COUNTA(A2:A4)`.
  const total: Cell[] = [{ text: "Summe" }, { text: `=COUNTA(A2:A${orders.length + 1})`, kind: "formula" }];
  // `slice(11)` drops the date and the `T` of an ISO time and leaves `14:00`.
  const tours = fixtureOrders(setting).map(({ reference, scheduledTime, pickupAddress, dropoffAddress }) =>
    texts([reference, scheduledTime.slice(11), pickupAddress, dropoffAddress]),
  );
  // The delivery note has no entry, so looking up its file id gives undefined.
  return new Map([
    [FIXTURE_FILES.orders.fileId, tableOf("Aufträge", [texts(SHEET_HEAD), ...orders, total])],
    [
      FIXTURE_FILES.export.fileId,
      tableOf("touren-morgen", [texts(["Referenz", "Uhrzeit", "Abholung", "Lieferung"]), ...tours]),
    ],
  ]);
}
