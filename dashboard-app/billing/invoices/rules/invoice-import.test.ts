/*
 * Follows a CSV file from its text to grouped invoice drafts. The first part checks the reader
 * alone; the rest goes through build, which parses the rows, matches the columns and groups the
 * rows as an import does.
 */
import { create } from "@bufbuild/protobuf";
import { describe, expect, it } from "vitest";
import { FleetInvoiceSettingsSchema } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { parseInvoiceCsv } from "./invoice-csv";
import { newInvoiceCustomer } from "./invoice-customer";
import type { InvoiceTranslator } from "./invoice-error";
import { buildInvoicesFromCsv, matchInvoiceCsvColumns } from "./invoice-import";

/**
 * Returns the key itself, so the expected errors can be written as keys.
 */
const t = ((key: string) => key) as unknown as InvoiceTranslator;

describe("reading a file", () => {
  it.each([
    ["semicolons, as German programs write them", "Referenz;Menge\r\nA;1,5\r\n", [["A", "1,5"]]],
    ["quoted cells with marks and line breaks", '\uFEFFa,b\n"x, ""y""\nz",2', [['x, "y"\nz', "2"]]],
    ["blank lines", "a\tb\n\n \t \n1\t2", [["1", "2"]]],
    ["a quote inside a word", 'a,b\n5" pipe,1', [['5" pipe', "1"]]],
  ])("takes %s", (_what, text, rows) => {
    expect(parseInvoiceCsv(text).rows).toEqual(rows);
  });

  // The size and row cases lie just one above their limits. "a, a" fails because headers are
  // trimmed before they are compared.
  it.each([
    ["CSV exceeds 2 MB.", "x".repeat(2_000_001)],
    ["Unexpected text after a quoted CSV field.", 'a,b\n"1"x,2'],
    ["CSV may contain at most 500 rows.", `a,b\n${"1,2\n".repeat(501)}`],
    ["Unclosed CSV quote.", 'a,b\n"1,2'],
    ["CSV requires unique column headers.", ""],
    ["CSV requires unique column headers.", "a, a"],
    ["CSV rows must have the same number of columns as the header.", "a,b\n1"],
  ])("refuses: %s", (message, text) => {
    expect(() => parseInvoiceCsv(text)).toThrow(message);
  });
});

/**
 * "Fälligkeit" is recognized without its umlaut dots, as "falligkeit".
 */
const HEAD = "Referenz;Beschreibung;Menge;Einzelpreis;MwSt;Leistungsdatum;Fälligkeit";
/**
 * With today fixed and a term of 10 days, a row without a due date is due on 2024-03-11.
 */
const build = (rows: string[], head = HEAD) => {
  const csv = parseInvoiceCsv([head, ...rows].join("\n"));
  return buildInvoicesFromCsv({
    csv,
    columns: matchInvoiceCsvColumns(csv.headers, t),
    customer: newInvoiceCustomer(),
    settings: create(FleetInvoiceSettingsSchema, { paymentTermDays: 10 }),
    today: "2024-03-01",
    locale: "de",
    t,
  });
};

it("puts rows of one reference on one invoice", () => {
  const groups = build([
    "A;Fahrt;1,5;100;;2024-02-29;",
    "B;Fahrt;;12,50;7;2024-02-01;2024-04-01",
    "A;Stückgut;1.200;20;0;2024-02-10;",
  ]);
  // A has rows 2 and 4 because the header is row 1 and B stands between them. Its service period
  // spans both dates though the later one came first. In German numbers "1,5" is 1.5 and "1.200"
  // is 1200; the empty VAT cell keeps the 19 % of a new line, and B's empty quantity becomes 1.
  expect(groups).toMatchObject([
    {
      reference: "A",
      sourceRows: [2, 4],
      errors: [],
      invoice: {
        externalReference: "A",
        draft: {
          servicePeriodStart: "2024-02-10",
          servicePeriodEnd: "2024-02-29",
          dueDate: "2024-03-11",
          lines: [
            { quantity: "1.5", unitNetCents: 10_000n, taxRateBps: 1900 },
            { quantity: "1200", taxRateBps: 0, vatCategoryCode: "Z" },
          ],
        },
      },
    },
    { reference: "B", invoice: { draft: { dueDate: "2024-04-01", lines: [{ quantity: "1", taxRateBps: 700 }] } } },
  ]);
});

// Each row has a single fault. 2024-02-30 has the form of a date but is no day of the calendar,
// and a rate is accepted only without a percent sign.
it.each([
  [";Fahrt;1;10;;2024-02-01;", "missingReference"],
  ["A;;1;10;;2024-02-01;", "missingDescription"],
  ["A;Fahrt;1;10;;2024-02-30;", "invalidDate"],
  ["A;Fahrt;1;;;2024-02-01;", "invalidAmount"],
  ["A;Fahrt;1;10;19%;2024-02-01;", "invalidVat"],
  ["A;Fahrt;x;10;;2024-02-01;", "invalidQuantity"],
])("says what is wrong with %s", (row, error) => {
  expect(build([row])[0]?.errors).toEqual([`2: ${error}`]);
});

it("leaves out a line that is due on another day", () => {
  const [group] = build(["A;Fahrt;1;10;;2024-02-01;2024-04-01", "A;Fahrt;1;10;;2024-02-01;2024-04-02"]);
  // The first row sets the due date. The second contradicts it and is reported, but the invoice
  // stays with its one line.
  expect(group).toMatchObject({ errors: ["3: inconsistentDueDate"], invoice: { draft: { lines: [{}] } } });
});

it("takes neither of two columns that could be the reference", () => {
  // Both headers are reduced to "ref", so the reference stays unmapped and the row fails on that
  // before its other cells are looked at.
  expect(build(["1;2;x"], "ref;Ref.;service")[0]?.errors).toEqual(["2: missingReference"]);
});

it("refuses a file with more than a hundred invoices", () => {
  const rows = Array.from({ length: 101 }, (_, index) => `R${index};Fahrt;1;10;;2024-02-01;`);
  // Too many invoices refuse the file as a whole instead of adding an error to a group.
  expect(() => build(rows)).toThrow("tooManyInvoices");
});
