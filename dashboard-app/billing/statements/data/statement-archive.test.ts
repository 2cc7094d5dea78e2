/*
 * Builds archives from prepared answers of the two services and checks both the finished ZIP and
 * the reasons for refusing one. The helper fills in a consistent statement with one order and one
 * invoice in two formats, and a case overrides just what it needs to break.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { strFromU8, unzipSync } from "fflate";
import { expect, it } from "vitest";
import { sha256Hex } from "#app/runtime";
import {
  DocumentDownloadSchema,
  DocumentFormat,
  DocumentRenderStatus,
  type DocumentSchema,
  DocumentType,
  ListDocumentsResponseSchema,
} from "#sdk/gen/documents/v1/documents_pb";
import { BillingStatementSchema, ListBillingStatementLinesResponseSchema } from "#sdk/gen/payments/v1/invoicing_pb";
import { InvoiceDocumentKind } from "#sdk/gen/payments/v1/payments_common_pb";
import { toBillingStatement } from "../rules/billing-statement";
import { buildStatementArchive } from "./statement-archive";

const time = timestampFromDate(new Date("2026-04-01T08:00:00Z"));
const invoice = new Blob(["an invoice"]);
/**
 * The real hash and size of the invoice, so that the records, the download answer and the file
 * agree until a case changes one of them.
 */
const sha256 = await sha256Hex(invoice);
const byteSize = BigInt(invoice.size);

/**
 * Amounts are in cents, so this is 150.00 EUR. Without a fee, the tax invoice alone makes the
 * order complete.
 */
const line = { statementId: "s1", orderId: "o1", currency: "EUR", totalAmountCents: 15_000n, feeTotalCents: 0n };
const taxInvoice = {
  id: "d1",
  kind: DocumentType.CUSTOMER_TAX_INVOICE,
  sourceResourceId: "o1",
  recipientOrganizationId: "org",
  display: { documentNumber: "TR/1", invoiceDocumentType: InvoiceDocumentKind.INVOICE },
  latestRevision: {
    id: "r1",
    state: DocumentRenderStatus.FINAL,
    artifacts: [
      { id: "a1", format: DocumentFormat.PDF_A3, byteSize, sha256 },
      { id: "a2", format: DocumentFormat.XML_CII, byteSize, sha256 },
    ],
  },
} satisfies MessageInitShape<typeof DocumentSchema>;
/**
 * Has the kind of a fee invoice but is a credit note, so it must not count as the invoice that a
 * fee requires.
 */
const feeCredit = {
  ...taxInvoice,
  id: "d2",
  kind: DocumentType.CUSTOMER_SERVICE_FEE_INVOICE,
  display: { documentNumber: "TR/2", invoiceDocumentType: InvoiceDocumentKind.CREDIT_NOTE },
};

type Given = {
  total?: bigint;
  status?: string;
  line?: Partial<typeof line>;
  documents?: MessageInitShape<typeof DocumentSchema>[];
  nextPageToken?: string;
  file?: Blob;
};

/**
 * The line and the page token stay in the rest object and go into the answers below. The statement
 * says "eur" and its line "EUR", so a successful build also shows that case is ignored.
 */
const build = ({ total = 15_000n, status = "issued", documents = [taxInvoice], file = invoice, ...given }: Given) =>
  buildStatementArchive({
    statement: toBillingStatement(
      create(BillingStatementSchema, {
        id: "s1",
        status,
        statementNumber: "TS 2026/03",
        organizationId: "org",
        currency: "eur",
        totalAmountCents: total,
        lineCount: 1,
        createdAt: time,
        updatedAt: time,
      }),
    ),
    payments: {
      // Only the first request, with an empty token, gets the line. With "again" as the next
      // token, each answer points to the same page, and reading has to stop with an error.
      listBillingStatementLines: async ({ pageToken }) =>
        create(ListBillingStatementLinesResponseSchema, {
          lines: pageToken ? [] : [{ ...line, ...given.line }],
          nextPageToken: given.nextPageToken,
        }),
    },
    documents: {
      // Ignores what was asked, so a case can return an invoice of another order.
      listDocuments: async () => create(ListDocumentsResponseSchema, { documents }),
      createDocumentDownload: async () => create(DocumentDownloadSchema, { url: "https://files", sha256, byteSize }),
    },
    pdf: new Uint8Array([1]),
    language: "de",
    fetchFile: async () => file,
  });

it("packs the statement with every original invoice and says what they are", async () => {
  const { bytes, filename } = await build({});
  const files = unzipSync(bytes);
  expect(filename).toBe("TS-2026-03.zip");
  const invoices = ["invoices/o1/TR-1-a1.pdf", "invoices/o1/TR-1-a2.xml"];
  // The keys also show the order of the entries. Space and slash in the statement number have
  // become hyphens.
  expect(Object.keys(files)).toEqual(["01-TS-2026-03.pdf", ...invoices, "manifest.json", "README.txt"]);
  const manifest = JSON.parse(strFromU8(files["manifest.json"] ?? new Uint8Array()));
  expect(manifest.files.map(({ path }: { path: string }) => path)).toEqual(invoices);
  // The manifest keeps the document number as issued, with the slash that the path cannot have.
  expect(manifest.files[0]).toMatchObject({ documentNumber: "TR/1", sha256 });
});

// The total is one cent above its only line. In the fee case 400 cents are charged but only a
// credit note exists for them. The last file has 11 bytes where 10 are recorded.
it.each<[string, Given]>([
  ["An issued statement is required.", { status: "open" }],
  ["Statement totals do not reconcile.", { total: 15_001n }],
  ["Statement lines do not match the selected statement.", { line: { statementId: "s2" } }],
  ["Statement pagination did not advance.", { nextPageToken: "again" }],
  ["Invoice does not belong to the selected statement.", { documents: [{ ...taxInvoice, sourceResourceId: "o2" }] }],
  ["A required invoice is not yet available.", { line: { feeTotalCents: 400n }, documents: [taxInvoice, feeCredit] }],
  ["Invoice archive integrity check failed.", { file: new Blob(["another one"]) }],
])("makes no archive: %s", async (message, given) => {
  await expect(build(given)).rejects.toThrow(message);
});
