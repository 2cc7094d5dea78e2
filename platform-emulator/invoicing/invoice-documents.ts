/*
 * Presents issued fleet invoices as documents that can be listed and downloaded. No document
 * record is kept: list builds one from the invoice on each call, and the document id is the
 * invoice id behind a fixed prefix, which download strips off again. Both go through find, which
 * checks the permission before the lookup. The bytes come from a stored credit note paper if there
 * is one and are otherwise drawn afresh.
 */
import { createHash } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import {
  type Document,
  DocumentFormat,
  DocumentRenderStatus,
  DocumentSchema,
  DocumentType,
} from "#sdk/gen/documents/v1/documents_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { hasPermission } from "../rpc/caller-context";
import { forbidden, notFound } from "../rpc/refusal";
import { prepaidCents } from "./billable-orders";
import { issuerOf } from "./document-issuer";
import { writeInvoicePaper } from "./invoice-paper";
import { findInvoice, settingsOf } from "./invoice-records";

export const FLEET_INVOICE = "fleet_invoice";
/**
 * isOne, list and download all depend on this prefix; ids handed out earlier stop resolving if it
 * changes.
 */
const PREFIX = `${FLEET_INVOICE}:`;

/** Under this id lies the paper of a credit note; the reason stands nowhere else. */
export const creditPaperId = (invoiceId: string) => `${invoiceId}-credit`;

/** The files of a fleet's issued invoices. An issued invoice never changes, so its file is written when somebody fetches it. */
export function fleetInvoiceDocuments(backend: Backend) {
  function find(caller: Caller, invoiceId: string) {
    if (!hasPermission(caller, "fleetBilling")) throw forbidden();
    return findInvoice(backend, caller, invoiceId);
  }
  return {
    isOne: (documentId: string) => documentId.startsWith(PREFIX),

    list(caller: Caller, { sourceResourceId, kind }: { sourceResourceId: string; kind: DocumentType }): Document[] {
      const { id, documentNumber, issuedAt } = find(caller, sourceResourceId);
      // A draft has no number yet and therefore no file. A kind left at its zero value matches,
      // while another kind than the customer tax invoice gives an empty list.
      if (!documentNumber || (kind && kind !== DocumentType.CUSTOMER_TAX_INVOICE)) return [];
      const artifact = {
        format: DocumentFormat.PDF_A3,
        contentType: "application/pdf",
        fileName: `${documentNumber}.pdf`,
      };
      // The ids of revision and artifact derive from the invoice id, so repeated calls describe
      // the same document. There is one final revision, dated by the day of issue.
      const document = create(DocumentSchema, {
        id: PREFIX + id,
        kind: DocumentType.CUSTOMER_TAX_INVOICE,
        sourceResourceType: FLEET_INVOICE,
        sourceResourceId: id,
        organizationId: caller.organizationId,
        latestRevision: {
          id: `${id}-1`,
          revisionNumber: 1,
          state: DocumentRenderStatus.FINAL,
          createdAt: issuedAt,
          finalizedAt: issuedAt,
          artifacts: [{ id: `${id}-pdf`, ...artifact }],
        },
      });
      return [document];
    },

    async download(caller: Caller, documentId: string) {
      const invoice = find(caller, documentId.slice(PREFIX.length));
      const { organizationId } = caller;
      const sender = {
        issuer: issuerOf(backend, organizationId),
        settings: settingsOf(backend, organizationId),
        prepaidCents: prepaidCents(backend.store, organizationId, invoice),
      };
      const file = { fileName: `${invoice.documentNumber}.pdf`, contentType: "application/pdf" };
      // The stored paper has to win for a credit note: this call passes no reason, so a fresh
      // drawing would lack the lines on the credited invoice.
      const bytes = backend.storage.read(creditPaperId(invoice.id)) ?? (await writeInvoicePaper(invoice, sender));
      // The bytes are written to storage on each download, for drawn and stored papers alike, and
      // the link is made for that copy.
      const download = backend.storage.download(backend.storage.write(file, bytes));
      if (!download) throw notFound("document");
      // Hash and size are taken from the very bytes that were written, so a client can check what
      // it fetched.
      const sha256 = createHash("sha256").update(bytes).digest("hex");
      const expiresAt = timestampFromDate(download.expiresAt);
      return { ...file, url: download.url, sha256, byteSize: BigInt(bytes.length), expiresAt };
    },
  };
}
