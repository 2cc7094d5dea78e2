import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type ServiceImpl } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  type Document,
  DocumentFormat,
  DocumentRenderStatus,
  DocumentSchema,
  type DocumentService,
  DocumentType,
} from "#sdk/gen/documents/v1/documents_pb";
import { type Order, OrderOrigin } from "#sdk/gen/orders/v1/order_pb";
import { InvoiceDocumentKind } from "#sdk/gen/payments/v1/payments_common_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { isOwnOrder } from "../orders/order-access";
import { findOrder } from "../orders/order-changes";
import { callerOf } from "../rpc/caller-context";
import { notFound } from "../rpc/refusal";
import { referenceOf, writeOrderPaper } from "./order-paper";

/** What each kind of document is called, and how its file begins. */
const titles = new Map<DocumentType, [title: string, fileName: string]>([
  [DocumentType.ORDER_RECEIPT, ["Auftragsbeleg", "beleg"]],
  [DocumentType.CUSTOMER_TAX_INVOICE, ["Rechnung", "rechnung"]],
  [DocumentType.DELIVERY_NOTE, ["Lieferschein", "lieferschein"]],
]);

/** The kinds of documents that an order has for somebody. */
function kindsFor(order: Order, caller: Caller): DocumentType[] {
  if (order.status !== OrderStatus.COMPLETED) return [];
  const isCustomers = isOwnOrder(order, caller) && order.origin === OrderOrigin.MARKETPLACE;
  const papers = isCustomers ? [DocumentType.ORDER_RECEIPT, DocumentType.CUSTOMER_TAX_INVOICE] : [];
  return [...papers, DocumentType.DELIVERY_NOTE];
}

/** The papers of delivered orders. They are written when somebody fetches them. */
export function documentMethods(backend: Backend): Partial<ServiceImpl<typeof DocumentService>> {
  function documentOf(order: Order, kind: DocumentType): Document {
    const isInvoice = kind === DocumentType.CUSTOMER_TAX_INVOICE;
    const id = `${order.id}:${kind}`;
    return create(DocumentSchema, {
      id,
      kind,
      sourceResourceType: "order",
      sourceResourceId: order.id,
      organizationId: order.organizationId,
      latestRevision: {
        id: `${id}:1`,
        revisionNumber: 1,
        state: DocumentRenderStatus.FINAL,
        artifacts: [{ id, format: isInvoice ? DocumentFormat.PDF_A3 : DocumentFormat.PDF }],
      },
      display: {
        issuedAt: order.updatedAt,
        sourceOrderIds: [order.id],
        ...(isInvoice && {
          invoiceDocumentType: InvoiceDocumentKind.INVOICE,
          documentNumber: `TR-${referenceOf(order)}`,
          issuerLegalName: "Trovela GmbH",
          grossTotalCents: order.fareTotal?.amountCents,
          currency: order.fareTotal?.currency,
        }),
      },
    });
  }

  return {
    listDocuments: ({ sourceResourceId }, context) => {
      if (!sourceResourceId) throw new ConnectError("only an order's documents can be listed", Code.Unimplemented);
      const caller = callerOf(context);
      const order = findOrder(backend, caller, sourceResourceId);
      return { documents: kindsFor(order, caller).map((kind) => documentOf(order, kind)) };
    },

    createDocumentDownload: async ({ documentId }, context) => {
      const caller = callerOf(context);
      const [orderId = "", kindText] = documentId.split(":");
      const order = findOrder(backend, caller, orderId);
      const kind = kindsFor(order, caller).find((known) => known === Number(kindText));
      const [title, name] = titles.get(kind ?? DocumentType.UNSPECIFIED) ?? [];
      if (!title) throw notFound("document");
      const fileName = `${name}-${referenceOf(order)}.pdf`;
      const bytes = await writeOrderPaper(title, order);
      const contentType = "application/pdf";
      const download = backend.storage.download(backend.storage.write({ fileName, contentType }, bytes));
      if (!download) throw notFound("document");
      const { url, expiresAt } = download;
      const byteSize = BigInt(bytes.length);
      return { url, fileName, contentType, byteSize, expiresAt: timestampFromDate(expiresAt) };
    },
  };
}
