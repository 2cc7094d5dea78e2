/*
 * Builds the request for tax documents from the archive and turns its answers into plain objects
 * for the dashboard. A list answer is filtered first: documents of other kinds or sources, or
 * without a revision or display, drop out. The rest are converted strictly, so one missing
 * required field throws and no page is returned. The history of a single document is more lenient
 * about display fields and falls back to empty or unknown values. Both paths share the lookup
 * tables and the conversion of artifacts into renditions.
 */
import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import {
  type Document,
  type DocumentArtifact,
  type DocumentDisplay,
  DocumentFormat,
  DocumentRenderStatus,
  type DocumentRevision,
  DocumentType,
  type GetDocumentResponse,
  type ListDocumentsResponse,
} from "#sdk/gen/documents/v1/documents_pb";
import { InvoiceDocumentKind } from "#sdk/gen/payments/v1/payments_common_pb";

const PAGE_SIZE = 50;
/** A month is written "month:2026-03". */
const MONTH_PREFIX = "month:";

const { CUSTOMER_TAX_INVOICE, SUPPLIER_SELF_BILL, PLATFORM_FEE_INVOICE, FLEET_SUBSCRIPTION_INVOICE } = DocumentType;

/** Keys of `businessBilling.invoices.kinds`. */
const kinds = new Map([
  [CUSTOMER_TAX_INVOICE, "customer_tax_invoice"],
  [SUPPLIER_SELF_BILL, "supplier_self_bill"],
  [PLATFORM_FEE_INVOICE, "platform_fee_invoice"],
] as const);

/**
 * Lookups in this table and in the one for formats end in "unknown", which covers enum numbers
 * that a newer server may send and this code does not list.
 */
const types = {
  [InvoiceDocumentKind.UNSPECIFIED]: "unknown",
  [InvoiceDocumentKind.INVOICE]: "invoice",
  [InvoiceDocumentKind.CREDIT_NOTE]: "credit_note",
  [InvoiceDocumentKind.CORRECTED_INVOICE]: "corrected_invoice",
} as const;

/**
 * Read in both directions. The way back from a name searches the entries and turns the key into a
 * number again, since object keys are strings. Two formats must therefore not share a name, or the
 * first match would win.
 */
const formats = {
  [DocumentFormat.UNSPECIFIED]: "unknown",
  [DocumentFormat.PDF]: "pdf",
  [DocumentFormat.PDF_A3]: "zugferd_pdf",
  [DocumentFormat.XML_CII]: "xrechnung_xml",
  [DocumentFormat.ZIP]: "zip",
  [DocumentFormat.CSV]: "csv",
  [DocumentFormat.JSON]: "json",
} as const;

export type DocumentFormatName = (typeof formats)[DocumentFormat];

/** The platform's own value for a format's name. */
export const documentFormatOf = (name: DocumentFormatName): DocumentFormat =>
  Number(Object.entries(formats).find(([, known]) => known === name)?.[0] ?? DocumentFormat.UNSPECIFIED);

/** Formats that people read; the others are for programs. */
export const isReadableFormat = (name: DocumentFormatName): boolean => name === "pdf" || name === "zugferd_pdf";

/**
 * The keys are the resource types that the page accepts, and they also go into the request. A new
 * entry here changes both.
 */
const sources = { order_tax_document: "order", monthly_commission_invoice: "monthly_commission_invoice" } as const;

/** Asks for the tax documents of whoever is paid through the platform, of one month or of all. */
export function taxDocumentListRequest({ pageToken = "", month }: { pageToken?: string; month?: string } = {}) {
  // "month:2026-12" loses its prefix and becomes 2026 and 12. The defaults have no effect when no
  // month is given, because the dates are then empty strings.
  const [year = 0, monthNumber = 1] = month?.slice(MONTH_PREFIX.length).split("-").map(Number) ?? [];
  // Months count from zero in Date.UTC, and an index past 11 moves into the next year. For
  // 2026-12, firstDay(0) uses index 11 and gives 2026-12-01; firstDay(1) uses index 12 and gives
  // 2027-01-01. Both building and printing happen in UTC, so the user's time zone cannot shift the
  // day.
  const firstDay = (months: number) =>
    month ? new Date(Date.UTC(year, monthNumber - 1 + months)).toISOString().slice(0, 10) : "";
  return {
    pageSize: PAGE_SIZE,
    pageToken: pageToken.trim(),
    kinds: [CUSTOMER_TAX_INVOICE, SUPPLIER_SELF_BILL, PLATFORM_FEE_INVOICE, FLEET_SUBSCRIPTION_INVOICE],
    sourceResourceTypes: [...Object.keys(sources), "fleet_subscription_invoice"],
    servicePeriodFrom: firstDay(0),
    servicePeriodTo: firstDay(1),
  };
}

type SupplierTaxDocumentRendition = {
  documentId: string;
  revisionId: string;
  artifactId: string;
  format: DocumentFormatName;
  /** Named when it is downloaded. */
  fileName: "";
  contentType: string;
  generatedAt: Date | null;
  /**
   * True only for a revision in its final state; a rendition is listed before that too.
   */
  canDownload: boolean;
};

/**
 * Derived from the conversion below, so a field added there appears in the type by itself.
 */
export type SupplierTaxDocument = ReturnType<typeof toSupplierTaxDocument>;

export type SupplierTaxDocumentPage = {
  documents: SupplierTaxDocument[];
  /**
   * Null on the last page, where the answer carries an empty token.
   */
  nextPageToken: string | null;
  /** The archive has documents that it could not assign to a month yet. */
  incompletePeriodCoverage: boolean;
};

export function toSupplierTaxDocumentPage(response: ListDocumentsResponse): SupplierTaxDocumentPage {
  const documents = response.documents.flatMap((document) => {
    // Searching the entries accepts any document kind, while the map's own get would only take the
    // three listed key types.
    const kind = [...kinds].find(([type]) => type === document.kind)?.[1];
    // Only the table's own entries are compared, so a type such as "constructor" cannot match
    // something inherited from Object.
    const source = Object.entries(sources).find(([type]) => type === document.sourceResourceType)?.[1];
    const { latestRevision: revision, display } = document;
    // An empty array makes flatMap skip the document. This check also narrows the four values, so
    // the conversion can rely on having them.
    return kind && source && revision && display
      ? [toSupplierTaxDocument(document, { kind, source, revision, display })]
      : [];
  });
  return {
    documents,
    nextPageToken: response.nextPageToken || null,
    incompletePeriodCoverage: response.unindexedRevisionCount > 0 || response.invalidServicePeriodCount > 0,
  };
}

/** All versions of a tax document, newest first. */
export const toSupplierTaxDocumentHistory = ({ document, revisions }: GetDocumentResponse) =>
  revisions.map((revision) => ({
    revisionNumber: revision.revisionNumber,
    issuedAt: dateOf(revision.display?.issuedAt ?? revision.finalizedAt),
    taxDocumentType: types[revision.display?.invoiceDocumentType ?? InvoiceDocumentKind.UNSPECIFIED] ?? "unknown",
    documentNumber: revision.display?.documentNumber ?? "",
    renditions: revision.artifacts.map((artifact) => toRendition(document?.id ?? "", revision, artifact)),
  }));

/** A field without which a tax document cannot be shown. */
function required<Value>(value: Value | undefined, field: string): Value {
  // Only undefined and the empty string count as missing. An amount of 0n passes, so a document
  // without tax is still shown.
  if (value !== undefined && value !== "") return value;
  throw new Error(`Supplier tax-document response is missing ${field}.`);
}

const dateOf = (time: Timestamp | undefined) => (time ? timestampDate(time) : null);

/**
 * What the page has already checked about a document before it is converted.
 */
type Facts = {
  kind: "customer_tax_invoice" | "supplier_self_bill" | "platform_fee_invoice";
  source: (typeof sources)[keyof typeof sources];
  revision: DocumentRevision;
  display: DocumentDisplay;
};

/**
 * Throws at the first required field that is missing. Optional texts become null instead, so
 * callers need not tell an empty string from an absent value.
 */
function toSupplierTaxDocument(document: Document, { kind, source, revision, display }: Facts) {
  const issuedAt = timestampDate(required(display.issuedAt, "issued_at"));
  const sourceId = required(document.sourceResourceId, "source_resource_id");
  return {
    archiveDocumentId: document.id,
    revisionNumber: revision.revisionNumber,
    taxDocumentId: required(display.sourceDocumentId, "source_document_id"),
    orderId: source === "order" ? sourceId : null,
    source: { type: source, id: sourceId },
    servicePeriodStart: display.servicePeriodStart || null,
    servicePeriodEnd: display.servicePeriodEnd || null,
    sourceOrderIds: [...display.sourceOrderIds],
    payment: paymentOf(display),
    kind,
    taxDocumentType: types[display.invoiceDocumentType] ?? "unknown",
    documentSequence: display.documentSequence,
    documentNumber: required(display.documentNumber, "document_number"),
    issuedAt,
    issuerLegalName: required(display.issuerLegalName, "issuer_legal_name"),
    counterpartyLegalName: required(display.recipientLegalName, "recipient_legal_name"),
    netTotalCents: required(display.netTotalCents, "net_total_cents"),
    taxTotalCents: required(display.taxTotalCents, "tax_total_cents"),
    grossTotalCents: required(display.grossTotalCents, "gross_total_cents"),
    currency: required(display.currency, "currency").toUpperCase(),
    precedingDocumentId: display.precedingDocumentId || null,
    renditions: revision.artifacts.map((artifact) => toRendition(document.id, revision, artifact)),
  };
}

/** How far an invoice is paid; credit notes are not. */
function paymentOf({ invoiceDocumentType, payment }: DocumentDisplay) {
  // Corrected invoices get null here as well, as does an invoice without payment details.
  if (invoiceDocumentType !== InvoiceDocumentKind.INVOICE || !payment) return null;
  const { prepaidAmountCents: prepaidCents, amountDueCents: dueCents, paymentMethodType: method } = payment;
  // The amount due is looked at first, so an invoice with nothing prepaid and nothing due is
  // settled. With 1n prepaid and 1n due it is partially settled; with 0n prepaid and 1n due it is
  // open.
  const status = dueCents === 0n ? "settled" : prepaidCents > 0n ? "partially_settled" : "open";
  return { prepaidCents, dueCents, method, status } as const;
}

/**
 * Used by the list and by the history. The document and revision ids are copied into each
 * rendition, so it can be identified apart from its parent.
 */
function toRendition(
  documentId: string,
  { id: revisionId, state, finalizedAt }: DocumentRevision,
  { id, format, contentType }: DocumentArtifact,
): SupplierTaxDocumentRendition {
  return {
    documentId,
    revisionId,
    artifactId: required(id, "artifact.id"),
    format: formats[format] ?? "unknown",
    fileName: "",
    contentType,
    generatedAt: dateOf(finalizedAt),
    canDownload: state === DocumentRenderStatus.FINAL,
  };
}
