/*
 * Turns the document records of an order into the flat tax documents that the button builder
 * expects. Records of other kinds are dropped, and the enum values are translated through maps
 * whose gaps fall back to a cautious default. Nothing is fetched here, and the order of the input
 * is kept.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { type Document, DocumentFormat, DocumentRenderStatus, DocumentType } from "#sdk/gen/documents/v1/documents_pb";
import { InvoiceDocumentKind } from "#sdk/gen/payments/v1/payments_common_pb";
import type { CustomerTaxDocument, TaxDocumentRendition } from "./customer-tax-documents";

/**
 * Credit notes and corrections are filed under these same two kinds; what tells them apart is
 * invoiceDocumentType.
 */
const KINDS = [DocumentType.CUSTOMER_TAX_INVOICE, DocumentType.CUSTOMER_SERVICE_FEE_INVOICE];

/**
 * States not listed here become "preparing", so a new server state offers neither download
 * readiness nor resending.
 */
const renditionStates = new Map<DocumentRenderStatus, TaxDocumentRendition["state"]>([
  [DocumentRenderStatus.FINAL, "ready"],
  [DocumentRenderStatus.FAILED, "blocked"],
]);

const formats = new Map<DocumentFormat, TaxDocumentRendition["format"]>([
  [DocumentFormat.PDF_A3, "zugferd_pdf"],
  [DocumentFormat.XML_CII, "xrechnung_xml"],
]);

const types = new Map<InvoiceDocumentKind, CustomerTaxDocument["type"]>([
  [InvoiceDocumentKind.CREDIT_NOTE, "credit_note"],
  [InvoiceDocumentKind.CORRECTED_INVOICE, "corrected_invoice"],
]);

/** The invoices among an order's documents, and what corrects them. */
export const customerTaxDocuments = (documents: readonly Document[]): CustomerTaxDocument[] =>
  documents.filter(({ kind }) => KINDS.includes(kind)).map(toTaxDocument);

/**
 * The sourceDocumentId is preferred as taxDocumentId, and an empty one falls back to the record's
 * id. The rendition keeps the record's own id, which is what downloads use. A total of 0 stays 0,
 * because just undefined counts as missing.
 */
function toTaxDocument({ id, kind, latestRevision: revision, display }: Document): CustomerTaxDocument {
  const { issuedAt, documentNumber, issuerLegalName, precedingDocumentId, grossTotalCents, currency } = display ?? {};
  // Without a revision the state is PENDING, which the map lacks: the result is "preparing",
  // canResend false and an empty revisionId.
  const state = renditionStates.get(revision?.state ?? DocumentRenderStatus.PENDING) ?? "preparing";
  return {
    key: id,
    taxDocumentId: display?.sourceDocumentId || id,
    precedingDocumentId,
    type: types.get(display?.invoiceDocumentType ?? InvoiceDocumentKind.UNSPECIFIED) ?? "invoice",
    supply:
      kind === DocumentType.CUSTOMER_SERVICE_FEE_INVOICE ? "customer_service_fee_invoice" : "customer_tax_invoice",
    documentNumber,
    issuedAt: issuedAt && timestampDate(issuedAt),
    issuerLegalName,
    grossTotalCents: grossTotalCents === undefined ? undefined : Number(grossTotalCents),
    currency,
    canResend: state === "ready",
    renditions: [
      {
        documentId: id,
        revisionId: revision?.id ?? "",
        format: formats.get(revision?.artifacts[0]?.format ?? DocumentFormat.PDF) ?? "pdf",
        state,
        attention: revision?.failureCode,
      },
    ],
  };
}
