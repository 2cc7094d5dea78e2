/*
 * Builds the ZIP with a statement, the original invoices of its orders, a manifest and a readme.
 * The lines are read to the end and reconciled first; then the invoices of one order after another
 * are listed, downloaded and compared with their recorded size and hash. One collector is shared
 * by all steps and holds the entries to the limits. A failed check throws, and the ZIP is only
 * written at the end, so no partial archive is returned.
 */
import type { Client } from "@connectrpc/connect";
import { formatOrderReference } from "#app/orders";
import { downloadPresignedFile, pagesByToken, sha256Hex } from "#app/runtime";
import {
  type Document,
  DocumentFormat,
  DocumentRenderStatus,
  type DocumentService,
  DocumentType,
} from "#sdk/gen/documents/v1/documents_pb";
import type { InvoicingService } from "#sdk/gen/payments/v1/invoicing_pb";
import { InvoiceDocumentKind } from "#sdk/gen/payments/v1/payments_common_pb";
import type { BillingStatement } from "../rules/billing-statement";

/** The archive is put together in memory. */
export const STATEMENT_ARCHIVE_MAX_BYTES = 256 * 1024 * 1024;
/**
 * Counts all entries: the statement, the manifest and the readme leave room for 4,997 invoice
 * files.
 */
export const STATEMENT_ARCHIVE_MAX_FILES = 5_000;

const { CUSTOMER_TAX_INVOICE, CUSTOMER_SERVICE_FEE_INVOICE } = DocumentType;
const INVOICE_KINDS = [CUSTOMER_TAX_INVOICE, CUSTOMER_SERVICE_FEE_INVOICE];
/**
 * Artifacts in any other format are passed over. A new format here also needs its file extension
 * in addOriginals.
 */
const ORIGINALS = [DocumentFormat.PDF, DocumentFormat.PDF_A3, DocumentFormat.XML_CII];

const README = {
  de: "Die Abrechnung 01-*.pdf enthält den Gesamtbetrag und die Zahlungsinformationen. Bitte nur den offenen Gesamtbetrag einmal bezahlen. Bei SEPA-Lastschrift ist keine Überweisung erforderlich. Die Originalrechnungen im Ordner invoices sind Belege für die Buchhaltung. Bitte nicht separat bezahlen. Die Abrechnung ersetzt diese Rechnungen nicht.\n",
  en: "The statement 01-*.pdf contains the total and payment instructions. Pay only the remaining statement total once. No bank transfer is needed for SEPA Direct Debit. The original invoices in the invoices folder are accounting records. Do not pay them separately. The statement does not replace these invoices.\n",
};

type StatementArchive = {
  statement: BillingStatement;
  /**
   * Both clients are reduced to the calls made here, so plain objects with these methods will do
   * in a test.
   */
  payments: Pick<Client<typeof InvoicingService>, "listBillingStatementLines">;
  documents: Pick<Client<typeof DocumentService>, "listDocuments" | "createDocumentDownload">;
  /** The statement itself. */
  pdf: Uint8Array;
  language: string;
  fetchFile?: (url: string, maxBytes: number) => Promise<Blob>;
};

type OrderTotals = { totalCents: bigint; feeCents: bigint };

/**
 * A statement with the original invoice of every order on it, as one ZIP file. It is complete and every file is as it was
 * archived, or there is none.
 */
export async function buildStatementArchive(input: StatementArchive): Promise<{ bytes: Uint8Array; filename: string }> {
  const { statement, pdf, language } = input;
  const { statementNumber, currency, totalAmountCents, amountReceivedCents } = statement;
  const isIssued = statement.status !== "open" && statementNumber && statement.lineCount > 0 && totalAmountCents > 0;
  // Comes before the first request, so an open or empty statement costs no download.
  check(isIssued && pdf.length > 0, "An issued statement is required.");

  const archive = createArchive();
  // "TS 2026/03" becomes "TS-2026-03". Leading dots are dropped after the replacement, so "../7"
  // ends up as "-7", and a text with nothing left becomes "-".
  const name = pathPart(statementNumber);
  archive.add(`01-${name}.pdf`, pdf);
  const files: InvoiceFile[] = [];
  // All lines have been read and add up before the first invoice is fetched. Working through the
  // orders in turn keeps the free space in the collector exact for the next file.
  for (const [orderId, totals] of await readOrders(input)) {
    files.push(...(await addInvoices(input, archive, orderId, totals)));
  }
  // JSON.stringify throws on a bigint, so only numbers and strings may go in; the entries in files
  // leave out the byte size.
  const manifest = { statement: statementNumber, currency, totalAmountCents, amountReceivedCents, files };
  const encoder = new TextEncoder();
  archive.add("manifest.json", encoder.encode(JSON.stringify(manifest, null, 2)));
  archive.add("README.txt", encoder.encode(language.startsWith("de") ? README.de : README.en));

  // Loaded on demand, so the ZIP library is only fetched once an archive is really written.
  const { zipSync } = await import("fflate");
  // Level 0 stores the files without compressing them.
  return { bytes: zipSync(Object.fromEntries(archive.entries), { level: 0 }), filename: `${name}.zip` };
}

/**
 * The assertion also narrows types: after its check, addOriginals can read latestRevision without
 * testing it again.
 */
function check(condition: unknown, message: string): asserts condition {
  if (!condition) throw new Error(message);
}

/** One safe piece of a path. */
const pathPart = (text: string) => text.replace(/[^\p{L}\p{N}._-]+/gu, "-").replace(/^\.+/, "") || "-";

function createArchive() {
  const entries = new Map<string, Uint8Array>();
  let size = 0;
  return {
    entries,
    // Lets a file be refused by its recorded size before it is downloaded.
    freeBytes: () => STATEMENT_ARCHIVE_MAX_BYTES - size,
    add(path: string, bytes: Uint8Array) {
      size += bytes.length;
      // The map does not hold the new entry yet, hence the strict comparison: with 4,999 entries
      // one more fits, with 5,000 none does.
      const fits = size <= STATEMENT_ARCHIVE_MAX_BYTES && entries.size < STATEMENT_ARCHIVE_MAX_FILES;
      // Without the test for duplicates, a second file with the same path would silently replace
      // the first.
      check(fits && !entries.has(path), "Statement archive exceeds its limit or contains duplicate files.");
      entries.set(path, bytes);
    },
  };
}

/** The orders of a statement, once they add up to it. */
async function readOrders({ statement, payments }: StatementArchive): Promise<Map<string, OrderTotals>> {
  const orders = new Map<string, OrderTotals>();
  const read = (pageToken: string) =>
    payments.listBillingStatementLines({ statementId: statement.id, pageSize: 200, pageToken });
  let sum = 0n;
  for await (const { lines } of pagesByToken(read, "Statement pagination did not advance.")) {
    for (const { statementId, orderId, currency, totalAmountCents, feeTotalCents } of lines) {
      // The currency is compared without regard to case, so "eur" on the statement matches "EUR"
      // on a line.
      const isOfStatement = statementId === statement.id && currency.toUpperCase() === statement.currency.toUpperCase();
      // A second line for an order would replace its totals in the map while the sum counted both.
      check(isOfStatement && orderId && !orders.has(orderId), "Statement lines do not match the selected statement.");
      orders.set(orderId, { totalCents: totalAmountCents, feeCents: feeTotalCents });
      sum += totalAmountCents;
    }
  }
  // The count finds a missing line with an amount of zero, which the sum would not show. Adding up
  // as bigint keeps the comparison exact: 15_000n does not pass for a total of 15001.
  const addsUp = orders.size === statement.lineCount && sum === BigInt(statement.totalAmountCents);
  check(addsUp, "Statement totals do not reconcile.");
  return orders;
}

/**
 * One entry of the manifest. It ties a path in the ZIP to its document and revision and carries
 * the hash by which the file can be checked later.
 */
type InvoiceFile = {
  path: string;
  order: string;
  documentId: string;
  revisionId: string;
  documentNumber: string;
  issuer: string;
  sha256: string;
};

async function addInvoices(
  input: StatementArchive,
  archive: ReturnType<typeof createArchive>,
  orderId: string,
  { feeCents }: OrderTotals,
): Promise<InvoiceFile[]> {
  const { organizationId } = input.statement;
  const files: InvoiceFile[] = [];
  const seen = new Set<string>();
  // Gathered over all pages, since the tax invoice and the fee invoice may arrive on different
  // ones.
  const invoiced = new Set<DocumentType>();
  const source = { organizationId, sourceResourceType: "order_tax_document", sourceResourceId: orderId };
  const read = (pageToken: string) =>
    input.documents.listDocuments({ ...source, kinds: INVOICE_KINDS, pageSize: 100, pageToken });
  for await (const { documents } of pagesByToken(read, "Invoice pagination did not advance.")) {
    for (const document of documents) {
      const { id, kind, sourceResourceId, recipientOrganizationId } = document;
      // The request already names order and organization, but the answer is compared as well, so
      // that an invoice of somebody else cannot get into the archive.
      const isOfOrder = sourceResourceId === orderId && recipientOrganizationId === organizationId;
      check(
        isOfOrder && !seen.has(id) && INVOICE_KINDS.includes(kind),
        "Invoice does not belong to the selected statement.",
      );
      seen.add(id);
      files.push(...(await addOriginals(input, archive, document)));
      // Credit notes come along, but an order needs its invoice.
      if (document.display?.invoiceDocumentType === InvoiceDocumentKind.INVOICE) invoiced.add(kind);
    }
  }
  // A fee of 400n with only a credit note of the fee kind is incomplete; with a fee of 0n the tax
  // invoice is enough.
  const isComplete =
    invoiced.has(CUSTOMER_TAX_INVOICE) && (feeCents <= 0n || invoiced.has(CUSTOMER_SERVICE_FEE_INVOICE));
  check(isComplete, "A required invoice is not yet available.");
  return files;
}

/** Adds the archived files of one invoice, each compared with what was recorded about it. */
async function addOriginals(
  { documents, fetchFile = (url, maxBytes) => downloadPresignedFile(url, { maxBytes }) }: StatementArchive,
  archive: ReturnType<typeof createArchive>,
  { id: documentId, sourceResourceId, latestRevision, display }: Document,
): Promise<InvoiceFile[]> {
  // An invoice without any revision fails here too, since undefined is not FINAL.
  check(latestRevision?.state === DocumentRenderStatus.FINAL, "An invoice is still being prepared.");
  const revisionId = latestRevision.id;
  const originals = latestRevision.artifacts.filter(({ format }) => ORIGINALS.includes(format));
  check(originals.length > 0, "An original invoice is unavailable.");
  // An empty number also falls back to the id, so the path keeps a telling name.
  const documentNumber = display?.documentNumber || documentId;
  const files: InvoiceFile[] = [];
  for (const { id, format, byteSize, sha256 } of originals) {
    // Refuses an empty file and one that no longer fits, before anything is requested for it.
    check(byteSize > 0n && byteSize <= archive.freeBytes(), "Invoice archive exceeds its size limit.");
    // The download is asked for by format and not by artifact id, so hash and size have to confirm
    // that it is this artifact.
    const download = await documents.createDocumentDownload({ documentId, revisionId, format });
    const isSame = download.sha256 === sha256 && download.byteSize === byteSize;
    check(isSame, "Invoice download does not match its archived original.");
    // The size was just held to the archive's limit, so turning it into a number loses nothing. It
    // also caps the download.
    const file = await fetchFile(download.url, Number(byteSize)).catch((cause) => {
      throw new Error("Invoice download failed.", { cause });
    });
    // The size is compared first, so a file of the wrong length is not hashed at all.
    const isIntact = BigInt(file.size) === byteSize && (await sha256Hex(file)) === sha256;
    check(isIntact, "Invoice archive integrity check failed.");
    const extension = format === DocumentFormat.XML_CII ? "xml" : "pdf";
    // Gives "invoices/o1/TR-1-a1.pdf", for example. The artifact id keeps two PDF formats of the
    // same invoice apart.
    const path = `invoices/${pathPart(sourceResourceId)}/${pathPart(documentNumber)}-${pathPart(id)}.${extension}`;
    archive.add(path, new Uint8Array(await file.arrayBuffer()));
    const issuer = display?.issuerLegalName ?? "";
    const order = formatOrderReference(sourceResourceId);
    files.push({ path, order, documentId, revisionId, documentNumber, issuer, sha256 });
  }
  return files;
}
