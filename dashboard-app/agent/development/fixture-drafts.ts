/*
 * Builds the intake results for two uploaded files: a sheet that gives one draft per row, and a
 * delivery note that gives a single round trip. Both start from blank fields, fill in what their
 * source holds and go through the schema in `result`, so a draft that does not fit it fails as
 * soon as it is built. The sheet's rows are exported on their own, which lets a preview of the
 * file show the same cells that the drafts were made from.
 */
import { type IntakeDraft, type IntakeDraftsResult, intakeDraftsResultSchema } from "#sdk/agent";
import type { FixtureSetting } from "./fixture-setting";

export const FIXTURE_VEHICLE_TYPES = [
  { id: "van", name: "Transporter" },
  { id: "long-van", name: "Transporter XL" },
  { id: "truck-75", name: "LKW 7,5 t" },
];

type Fields = Partial<IntakeDraft["fields"]>;

/**
 * Spread first in each draft, so a field that the source does not fill stays blank instead of
 * missing.
 */
const NO_FIELDS = {
  reference: "",
  pickupAddress: "",
  dropoffAddress: "",
  pickupDate: "",
  pickupTime: "",
  customerName: "",
  customerEmail: "",
  customerPhone: "",
  pickupContactName: "",
  pickupContactPhone: "",
  pickupContactEmail: "",
  pickupDetails: "",
  dropoffContactName: "",
  dropoffContactPhone: "",
  dropoffContactEmail: "",
  dropoffDetails: "",
  shipment: "",
  notes: "",
};

/**
 * The totals are fixed and do not depend on the drafts passed in.
 */
const result = (drafts: object[]): IntakeDraftsResult =>
  intakeDraftsResultSchema.parse({
    drafts,
    existingOrdersChecked: 124,
    duplicateCheckComplete: true,
    ordersCreated: 0,
    vehicleTypes: FIXTURE_VEHICLE_TYPES,
  });

/**
 * The row is padded to the twelve digits of a UUID's last group, so row 2 ends in `000000000002`.
 * The same row gives the same id each time, which lets other code name a draft without searching
 * for it.
 */
export const fixtureDraftId = (row: number) => `5b0c7d1e-3a52-4f7e-9c11-${String(row).padStart(12, "0")}`;

/**
 * The order of the columns is a contract: `sheetRows` fills them and `sheetDrafts` takes them
 * apart by position.
 */
export const SHEET_HEAD = ["Referenz", "Abholung", "Lieferung", "Datum", "Uhrzeit", "Kunde", "E-Mail", "Ladung"];

/** What stands in the sheet, a row for each order. */
export const sheetRows = ({ day }: FixtureSetting) => [
  [
    ...["SB-301", "Lindenallee 12, 50968 Köln", "Hafenweg 3, 53117 Bonn", day(1), "08:00"],
    ...["Sonnfeld Büromöbel", "versand@sonnfeld.example", "18 Bürostühle"],
  ],
  [
    ...["SB-302", "Lindenallee 12, 50968 Köln", "Ringweg 14, 45127 Essen", day(1), "10:30"],
    ...["Sonnfeld Büromöbel", "versand@sonnfeld.example", "6 Schreibtische"],
  ],
  [
    ...["SB-303", "Lindenallee 12, 50968 Köln", "Marktgasse 17, 52062 Aachen", day(1), ""],
    ...["Sonnfeld Büromöbel", "", "2 Paletten Regalböden"],
  ],
];

/** One order for each row of a sheet. */
export function sheetDrafts(setting: FixtureSetting, filename: string): IntakeDraftsResult {
  // The blank time alone decides both issues. That holds for the third row, which has neither a
  // time nor an e-mail; a further row that lacks just one of them would need a check of its own.
  const drafts = sheetRows(setting).map((cells, index) => {
    const [reference, pickupAddress, dropoffAddress, pickupDate, pickupTime, customerName, customerEmail, shipment] =
      cells;
    // Row 1 holds the headings, so the order at index 0 stands in row 2. Source id and draft id
    // both use this number.
    const row = index + 2;
    return {
      id: fixtureDraftId(row),
      source: {
        id: `${filename}-${row}`,
        kind: "spreadsheet",
        label: filename,
        conversationId: null,
        row,
        sheet: null,
        excerpt: `${SHEET_HEAD.join(" | ")}\n${cells.join(" | ")}`,
      },
      fields: {
        ...NO_FIELDS,
        ...{ reference, pickupAddress, dropoffAddress, pickupDate, pickupTime, customerName, customerEmail, shipment },
      } satisfies Fields,
      additionalStops: [],
      issues: pickupTime ? [] : ["pickupTime", "customerContact"],
      duplicates: [],
    };
  });
  return result(drafts);
}

/**
 * The entry at index 3 is the one without a postcode, and `stop: 3` in the draft below points to
 * it, counted from zero. Adding or moving an address before it means changing that number too.
 */
const ROUND = [
  "Am Sonnfeld 8, 51373 Leverkusen",
  "Kanalstraße 21, 47053 Duisburg",
  "Ringweg 14, 45127 Essen",
  "Talblick 2, Wuppertal",
  "Werkstraße 30, 41460 Neuss",
  "Mühlengrund 5, 40213 Düsseldorf",
];

/** A round trip out of a delivery note, of which one address can hardly be read. */
export function deliveryNoteDraft({ day }: FixtureSetting, filename: string): IntakeDraftsResult {
  const noContact = { contactName: "", contactPhone: "", contactEmail: "", details: "" };
  // Number 100 keeps the id clear of the sheet's rows 2 to 4. The pickup time is not set and stays
  // blank, in line with the `pickupTime` issue.
  return result([
    {
      id: fixtureDraftId(100),
      source: {
        id: filename,
        kind: "document",
        label: filename,
        conversationId: null,
        row: null,
        sheet: null,
        excerpt: `Lieferschein 77120\n${ROUND.join("\n")}`,
      },
      fields: {
        ...NO_FIELDS,
        reference: "LS-77120",
        pickupAddress: "Brückenhof 9, 50667 Köln",
        dropoffAddress: "Lindenallee 12, 50968 Köln",
        pickupDate: day(1),
        customerName: "Kornblum Backwaren",
        customerPhone: "+4922155500177",
        shipment: "32 Körbe Backwaren",
        notes: "Leergut zurück",
      },
      additionalStops: ROUND.map((address) => ({ address, ...noContact })),
      issues: ["pickupTime", "sourceNeedsReview"],
      uncertain: [{ field: "stopAddress", stop: 3 }],
      duplicates: [],
    },
  ]);
}
