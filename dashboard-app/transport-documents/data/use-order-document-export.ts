/*
 * Offers document exports, downloads by id and the resending of letters to components as useChange
 * hooks. The export hooks differ only in the ExportKind they hand to exportOrderDocument, which
 * does the requests and throws the failures. Resending goes to the order service instead, and
 * carries a request id.
 */
import { createClient } from "@connectrpc/connect";
import { orderTransport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { DocumentFormat, DocumentType } from "#sdk/gen/documents/v1/documents_pb";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import {
  type CustomerTaxDocumentKind,
  createOrderDocumentDownload,
  type ExportKind,
  exportOrderDocument,
  type OrderDocumentRequest,
  taxDocumentTypeForKind,
} from "./document-export";

/** Turns an order into an address where one of its documents can be fetched. */
export const useOrderDocumentExport = (kind: ExportKind) =>
  useChange({ send: (request: OrderDocumentRequest) => exportOrderDocument(request, kind), ifUnanswered: "again" });

const { PDF, ZIP, UNSPECIFIED } = DocumentFormat;

/**
 * `satisfies` checks each entry against ExportKind while keeping the exact keys, so a misspelt
 * name in a hook below fails to compile.
 */
const exports = {
  earnings: { kind: DocumentType.DRIVER_EARNINGS_STATEMENT, format: PDF, failureLabel: "Earnings PDF" },
  deliveryNote: { kind: DocumentType.DELIVERY_NOTE, format: PDF, failureLabel: "Delivery note PDF" },
  podSummary: { kind: DocumentType.POD_SUMMARY, format: PDF, failureLabel: "Proof of delivery PDF" },
  podBundle: { kind: DocumentType.POD_EVIDENCE_BUNDLE, format: ZIP, failureLabel: "POD evidence bundle" },
  receipt: { kind: DocumentType.ORDER_RECEIPT, format: PDF, failureLabel: "Order receipt" },
  transportOrder: { kind: DocumentType.SUBCONTRACT_ORDER, format: PDF, failureLabel: "Transport order PDF" },
  taxInvoice: { kind: DocumentType.CUSTOMER_TAX_INVOICE, format: UNSPECIFIED, failureLabel: "Customer tax invoice" },
} satisfies Record<string, ExportKind>;

export const useEarningsStatementPdf = () => useOrderDocumentExport(exports.earnings);
export const useDeliveryNotePdf = () => useOrderDocumentExport(exports.deliveryNote);
export const usePodSummaryPdf = () => useOrderDocumentExport(exports.podSummary);
export const usePodEvidenceBundle = () => useOrderDocumentExport(exports.podBundle);
export const useOrderReceiptPdf = () => useOrderDocumentExport(exports.receipt);
export const useTransportOrderPdf = () => useOrderDocumentExport(exports.transportOrder);

/**
 * The taxDocumentId is compared with the source id that a revision displays; it is not the id of
 * the stored document.
 */
type TaxInvoiceRequest = string | { orderId: string; taxDocumentId: string; documentKind: CustomerTaxDocumentKind };

/** An order's invoice, or one of several tax documents, in the format in which it is kept. */
export const useCustomerTaxInvoice = () =>
  useChange({
    send: (request: TaxInvoiceRequest) => {
      // An order id alone takes the latest revision of the order's customer tax invoice.
      if (typeof request === "string") return exportOrderDocument(request, exports.taxInvoice);
      const { orderId, taxDocumentId: sourceDocumentId, documentKind } = request;
      const kind = taxDocumentTypeForKind(documentKind);
      // The kind in the request overrides the one in exports.taxInvoice, but format and label
      // still come from there. For "customer_service_fee_invoice" the service fee type is listed,
      // and a failure message still begins with "Customer tax invoice".
      return exportOrderDocument({ orderId, sourceDocumentId, kind }, exports.taxInvoice);
    },
    ifUnanswered: "again",
  });

/** Any document by its own id. */
export const useDocumentDownload = () =>
  useChange({
    // A bare id leaves out revision and format, which createOrderDocumentDownload then sends as
    // empty text and UNSPECIFIED.
    send: (request: string | Parameters<typeof createOrderDocumentDownload>[0]) =>
      createOrderDocumentDownload(typeof request === "string" ? { documentId: request } : request),
    ifUnanswered: "again",
  });

const orders = createClient(OrderService, orderTransport);

type ResendNotices = { onSuccess: () => void; onError: (error: Error) => void };

// One letter goes out for one request id.
export const useResendOrderReceipt = (notices: ResendNotices) =>
  useChange({
    // The requestId is supplied by useChange as the second argument, not by the component, and has
    // to be passed on for the rule above to hold.
    send: (orderId: string, requestId) => orders.resendOrderReceipt({ orderId, requestId }),
    ifUnanswered: "again",
    ...notices,
  });

export const useResendOrderTaxDocument = (notices: ResendNotices) =>
  useChange({
    // The document's two ids are spread first, so the requestId from useChange is the one that is
    // sent.
    send: (document: { orderId: string; documentId: string }, requestId) =>
      orders.resendOrderTaxDocument({ ...document, requestId }),
    ifUnanswered: "again",
    ...notices,
  });
