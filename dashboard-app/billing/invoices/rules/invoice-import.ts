/*
 * Turns a parsed CSV table into invoice drafts, one for each reference. Headers are first matched
 * to fields, and that mapping goes into the build together with the table. There each row is read
 * into a line, which opens the draft of its reference or joins it; a failure is noted with the
 * group and the next row goes on. Drafts are changed in place as rows arrive, so the order of rows
 * matters: the first readable one sets the due date.
 */
import { create } from "@bufbuild/protobuf";
import {
  type FleetInvoiceCustomer,
  type FleetInvoiceDraft,
  type FleetInvoiceImportRow,
  FleetInvoiceImportRowSchema,
  type FleetInvoiceLine,
  type FleetInvoiceSettings,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { computeInvoiceTotals, isCalendarDay } from "#sdk/invoicing";
import { plainNumber } from "#sdk/locale";
import { parseInvoiceAmount } from "./invoice-amounts";
import type { InvoiceCsv } from "./invoice-csv";
import { type InvoiceTranslator, mapFleetInvoiceError } from "./invoice-error";
import { newInvoiceDraft, newInvoiceLine } from "./new-draft";

const MAX_INVOICES = 100;
/** The first row of data stands under the header. */
const FIRST_ROW = 2;

/** What a column can hold, with the names that other programs give it. */
const ALIASES = {
  reference: ["ref", "referenz"],
  description: ["service", "beschreibung"],
  quantity: ["qty", "menge"],
  unitNet: ["net", "unitprice", "einzelpreis"],
  vat: ["mwst"],
  serviceDate: ["date", "leistungsdatum"],
  dueDate: ["due", "falligkeit", "faelligkeit"],
} as const;

export type ImportField = keyof typeof ALIASES;
export const IMPORT_FIELDS = Object.keys(ALIASES) as ImportField[];
/**
 * A row cannot be read without these. The others have a fallback: a quantity of 1, the VAT of a
 * new line, and the due date from the settings.
 */
export const REQUIRED_IMPORT_FIELDS: readonly ImportField[] = ["reference", "description", "unitNet", "serviceDate"];

export type ColumnMapping = Partial<Record<ImportField, string>>;
/**
 * A group can have both an invoice and errors, when some of its rows were read and others were
 * not.
 */
export type ImportGroup = {
  reference: string;
  /**
   * Counts the rows that failed as well.
   */
  sourceRows: number[];
  errors: string[];
  /** Missing while no row of the group can be read. */
  invoice?: FleetInvoiceImportRow;
};

/**
 * Makes spellings comparable: NFD splits an umlaut into letter and dots, and the last step drops
 * the dots along with spaces and punctuation. "Unit price" becomes "unitprice".
 */
const plain = (text: string) =>
  text
    .normalize("NFD")
    .toLowerCase()
    .replace(/[^a-z0-9]/g, "");

/** Which column holds what. Where two could be meant, neither is taken. */
export function matchInvoiceCsvColumns(headers: readonly string[], t: InvoiceTranslator): ColumnMapping {
  const mapping: ColumnMapping = {};
  for (const field of IMPORT_FIELDS) {
    // A header may carry the field's own name, its translation or an alias, all compared in the
    // same reduced form.
    const names = [field, t(field), ...ALIASES[field]].map(plain);
    const [header, ...others] = headers.filter((candidate) => names.includes(plain(candidate)));
    if (header !== undefined && others.length === 0) mapping[field] = header;
  }
  return mapping;
}

type ImportInput = {
  csv: InvoiceCsv;
  columns: ColumnMapping;
  customer: FleetInvoiceCustomer;
  settings: FleetInvoiceSettings;
  today: string;
  /** In which numbers are written. */
  locale: string;
  t: InvoiceTranslator;
};

/** Puts rows with one reference on one invoice, and says of each row that cannot be read why. */
export function buildInvoicesFromCsv({
  csv,
  columns,
  customer,
  settings,
  today,
  locale,
  t,
}: ImportInput): ImportGroup[] {
  // A Map keeps the order of insertion, so the groups come out in the order in which their
  // references first appear.
  const groups = new Map<string, ImportGroup>();
  csv.rows.forEach((row, index) => {
    // An unmapped field looks for an empty header. The reader lets none through, so the index is
    // -1 and the cell reads as "".
    const cell = (field: ImportField) => row[csv.headers.indexOf(columns[field] ?? "")]?.trim() ?? "";
    const reference = cell("reference");
    const group = groups.get(reference) ?? { reference, sourceRows: [], errors: [] };
    // Stored before the row is read, so that a reference whose rows all fail still appears with
    // its errors.
    groups.set(reference, group);
    const rowNumber = index + FIRST_ROW;
    group.sourceRows.push(rowNumber);
    try {
      // Read before the draft is created: a row that fails here must not open an invoice or set
      // its dates.
      const line = readLine(cell, locale, t);
      group.invoice ??= create(FleetInvoiceImportRowSchema, {
        externalReference: reference,
        draft: newImportedDraft({ customer, settings, today }, cell),
      });
      if (group.invoice.draft) addLine(group.invoice.draft, line, cell, t);
    } catch (error) {
      group.errors.push(`${rowNumber}: ${mapFleetInvoiceError(error, t)}`);
    }
  });
  // References without a readable row count too. The throw lies outside the try, so it ends the
  // import.
  if (groups.size > MAX_INVOICES) throw new Error(t("tooManyInvoices"));
  return [...groups.values()];
}

type ReadCell = (field: ImportField) => string;

/**
 * Stops at the first fault, so a row reports one error at a time. The translated messages pass
 * through mapFleetInvoiceError unchanged.
 */
function readLine(cell: ReadCell, locale: string, t: InvoiceTranslator): FleetInvoiceLine {
  if (!cell("reference")) throw new Error(t("missingReference"));
  if (!cell("description")) throw new Error(t("missingDescription"));
  const dueDate = cell("dueDate");
  if (!isCalendarDay(cell("serviceDate")) || (dueDate && !isCalendarDay(dueDate))) throw new Error(t("invalidDate"));
  const line = newInvoiceLine();
  line.description = cell("description");
  line.unitNetCents = parseInvoiceAmount(cell("unitNet"));
  // In German "1,5" becomes "1.5". Text that is no number is kept as written rather than replaced
  // by 1, which is only for an empty cell.
  line.quantity = (plainNumber(cell("quantity"), locale) ?? cell("quantity")) || "1";
  const vat = cell("vat");
  if (vat && !["0", "7", "19"].includes(vat)) throw new Error(t("invalidVat"));
  // An empty cell leaves the rate and category that newInvoiceLine has set.
  if (vat) {
    // A rate of 0 has two possible categories: a line that starts out exempt stays "E", any other
    // becomes "Z".
    const exemptOrZero = line.vatCategoryCode === "E" ? "E" : "Z";
    // In basis points: 7 percent is 700.
    line.taxRateBps = Number(vat) * 100;
    line.vatCategoryCode = vat === "0" ? exemptOrZero : "S";
  }
  return line;
}

type DraftInput = Pick<ImportInput, "customer" | "settings" | "today">;

function newImportedDraft({ customer, settings, today }: DraftInput, cell: ReadCell): FleetInvoiceDraft {
  const draft = newInvoiceDraft(settings, today);
  const day = cell("serviceDate");
  const dueDate = cell("dueDate") || draft.dueDate;
  // The period starts as the single day of this row, and addLine widens it. The lines start empty
  // because the caller adds this row's line next.
  return { ...draft, customer, lines: [], servicePeriodStart: day, servicePeriodEnd: day, dueDate };
}

function addLine(draft: FleetInvoiceDraft, line: FleetInvoiceLine, cell: ReadCell, t: InvoiceTranslator): void {
  const dueDate = cell("dueDate");
  // Checked before the draft is touched, so a contradicting row leaves no trace in it. A row
  // without a due date accepts the one that is there.
  if (dueDate && dueDate !== draft.dueDate) throw new Error(t("inconsistentDueDate"));
  const day = cell("serviceDate");
  // Days written as year, month and day sort as text in the order of the calendar: "2024-02-10"
  // comes before "2024-02-29".
  if (day < draft.servicePeriodStart) draft.servicePeriodStart = day;
  if (day > draft.servicePeriodEnd) draft.servicePeriodEnd = day;
  draft.lines.push(line);
  computeInvoiceTotals(draft.lines);
}
