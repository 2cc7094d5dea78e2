/*
 * Turns document messages from the service into the flat shape that the customer's invoice list
 * uses. Each message is mapped by itself: display details may be absent and get fallbacks, and
 * each usable artifact of the latest revision becomes a rendition. The comparator at the end
 * orders the result, newest first.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import {
  type Document,
  DocumentFormat,
  DocumentRenderStatus,
  DocumentType,
  type ListDocumentsResponse,
} from "#sdk/gen/documents/v1/documents_pb";
import { InvoiceDocumentKind } from "#sdk/gen/payments/v1/payments_common_pb";

/**
 * Doubles as a filter: an artifact whose format has no entry here yields no rendition.
 */
const formats = {
  [DocumentFormat.PDF]: "pdf",
  [DocumentFormat.PDF_A3]: "zugferd_pdf",
  [DocumentFormat.XML_CII]: "xrechnung_xml",
} as const;

/** One file of one version of a document. */
type TaxDocumentRendition = {
  documentId: string;
  revisionId: string;
  artifactId: string;
  /** `pdf` and `zugferd_pdf` are read, the other is for programs. */
  format: (typeof formats)[keyof typeof formats];
  fileName: string;
  /**
   * True when the revision's state is FINAL; in other states the file is still listed.
   */
  canDownload: boolean;
};

/**
 * Kinds without an entry, and a missing display, end up as "unknown".
 */
const types = new Map([
  [InvoiceDocumentKind.INVOICE, "invoice"],
  [InvoiceDocumentKind.CREDIT_NOTE, "credit_note"],
  [InvoiceDocumentKind.CORRECTED_INVOICE, "corrected_invoice"],
] as const);

/** What a customer was invoiced: for the transport, or for the platform's service. */
export type CustomerTaxDocument = {
  /**
   * The service's own document id, also used to break ties in sorting. taxDocumentId differs from
   * it when the display names a source document.
   */
  key: string;
  taxDocumentId: string;
  documentNumber: string;
  precedingDocumentId: string;
  /**
   * Whatever is not a service-fee invoice is mapped to customer_tax_invoice.
   */
  kind: "customer_tax_invoice" | "customer_service_fee_invoice";
  taxDocumentType: "unknown" | "invoice" | "credit_note" | "corrected_invoice";
  issuedAt: Date | null;
  issuerLegalName: string;
  /**
   * The first of the display's source orders, or the document's source resource id if there is
   * none.
   */
  orderId: string;
  /**
   * Undefined without display details, which keeps an unknown total apart from zero.
   */
  grossTotalCents: bigint | undefined;
  currency: string;
  renditions: TaxDocumentRendition[];
};

export type CustomerTaxDocumentPage = { documents: CustomerTaxDocument[]; nextPageToken: string | null };

export const toCustomerTaxDocumentPage = ({
  documents,
  nextPageToken,
}: ListDocumentsResponse): CustomerTaxDocumentPage => ({
  documents: documents.map(toCustomerTaxDocument),
  nextPageToken: nextPageToken || null,
});

function toCustomerTaxDocument({
  id,
  kind,
  display,
  latestRevision: revision,
  sourceResourceId,
}: Document): CustomerTaxDocument {
  return {
    key: id,
    taxDocumentId: display?.sourceDocumentId || id,
    documentNumber: display?.documentNumber ?? "",
    precedingDocumentId: display?.precedingDocumentId ?? "",
    kind: kind === DocumentType.CUSTOMER_SERVICE_FEE_INVOICE ? "customer_service_fee_invoice" : "customer_tax_invoice",
    taxDocumentType: types.get(display?.invoiceDocumentType as InvoiceDocumentKind.INVOICE) ?? "unknown",
    issuedAt: display?.issuedAt ? timestampDate(display.issuedAt) : null,
    issuerLegalName: display?.issuerLegalName ?? "",
    orderId: display?.sourceOrderIds[0] ?? sourceResourceId,
    grossTotalCents: display?.grossTotalCents,
    currency: display?.currency ?? "",
    renditions: (revision?.artifacts ?? []).flatMap(({ id: artifactId, format, fileName }) => {
      const name = formats[format as keyof typeof formats];
      // Returning an empty array lets flatMap drop the artifact. The revision test narrows the
      // type, since artifacts exist only with a revision.
      if (!name || !revision) return [];
      const canDownload = revision.state === DocumentRenderStatus.FINAL;
      return [{ documentId: id, revisionId: revision.id, artifactId, format: name, fileName, canDownload }];
    }),
  };
}

/**
 * An undated document counts as time 0 and so sorts after those issued since 1970.
 */
const issuedMs = ({ issuedAt }: CustomerTaxDocument) => issuedAt?.getTime() ?? 0;

/**
 * Equal dates give 0, which falls through to the key in descending order: "fee" comes before "b"
 * on the same day.
 */
export const byIssueDate = (a: CustomerTaxDocument, b: CustomerTaxDocument): number =>
  issuedMs(b) - issuedMs(a) || b.key.localeCompare(a.key);
