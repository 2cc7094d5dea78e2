import { createClient } from "@connectrpc/connect";
import { useMutation } from "@tanstack/react-query";
import { orderTransport } from "#app/runtime";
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

/** The screen that asked says what went wrong. */
const meta = { silent: true };

/** Turns an order into an address where one of its documents can be fetched. */
export const useOrderDocumentExport = (kind: ExportKind) =>
  useMutation({ mutationFn: (request: OrderDocumentRequest) => exportOrderDocument(request, kind), meta });

const { PDF, ZIP, UNSPECIFIED } = DocumentFormat;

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

type TaxInvoiceRequest = string | { orderId: string; taxDocumentId: string; documentKind: CustomerTaxDocumentKind };

/** An order's invoice, or one of several tax documents, in the format in which it is kept. */
export const useCustomerTaxInvoice = () =>
  useMutation({
    mutationFn: (request: TaxInvoiceRequest) => {
      if (typeof request === "string") return exportOrderDocument(request, exports.taxInvoice);
      const { orderId, taxDocumentId: sourceDocumentId, documentKind } = request;
      const kind = taxDocumentTypeForKind(documentKind);
      return exportOrderDocument({ orderId, sourceDocumentId, kind }, exports.taxInvoice);
    },
    meta,
  });

/** Any document by its own id. */
export const useDocumentDownload = () =>
  useMutation({
    mutationFn: (request: string | Parameters<typeof createOrderDocumentDownload>[0]) =>
      createOrderDocumentDownload(typeof request === "string" ? { documentId: request } : request),
    meta,
  });

const orders = createClient(OrderService, orderTransport);

export const useResendOrderReceipt = () =>
  useMutation({
    mutationFn: (orderId: string) => orders.resendOrderReceipt({ orderId, requestId: crypto.randomUUID() }),
    meta,
  });

export const useResendOrderTaxDocument = () =>
  useMutation({
    mutationFn: (document: { orderId: string; documentId: string }) =>
      orders.resendOrderTaxDocument({ ...document, requestId: crypto.randomUUID() }),
    meta,
  });
