/*
 * Puts together the documents of one order for one reader: stored invoices first, then papers that
 * follow from the order's state. Those papers are not stored but described anew on each call,
 * under an id made of order and kind that leads back to them later. Reading can change the store,
 * because documentsOf first issues invoices that are due.
 */
import { create } from "@bufbuild/protobuf";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  type Document,
  DocumentFormat,
  DocumentRenderStatus,
  DocumentSchema,
  DocumentType,
} from "#sdk/gen/documents/v1/documents_pb";
import { type Order, OrderOrigin } from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { isCarriedBy, isOwnOrder } from "../orders/order-access";
import { startProof } from "../orders/proof";
import { issueDueInvoices } from "./fee-invoices";
import { concerns } from "./tax-invoice";

/**
 * Without a format the paper is a PDF.
 */
type Paper = { title: string; fileName: string; format?: DocumentFormat };

/**
 * Titles are more than labels: writeOrderPaper prints the total only for titles in its own list,
 * so "Auftragsbeleg" must read the same in both places.
 */
const papers = new Map<DocumentType, Paper>([
  [DocumentType.ORDER_RECEIPT, { title: "Auftragsbeleg", fileName: "beleg" }],
  [DocumentType.DELIVERY_NOTE, { title: "Lieferschein", fileName: "lieferschein" }],
  [DocumentType.DRIVER_EARNINGS_STATEMENT, { title: "Abrechnung", fileName: "abrechnung" }],
  [DocumentType.POD_SUMMARY, { title: "Zustellnachweis", fileName: "zustellnachweis" }],
  [DocumentType.POD_EVIDENCE_BUNDLE, { title: "Nachweise", fileName: "nachweise", format: DocumentFormat.ZIP }],
  [DocumentType.SUBCONTRACT_ORDER, { title: "Transportauftrag", fileName: "transportauftrag" }],
  [DocumentType.CARGO_INSURANCE_CONFIRMATION, { title: "Versicherungsnachweis", fileName: "versicherung" }],
]);

export const paperOf = (kind: DocumentType): Paper | undefined => papers.get(kind);

/** What the platform writes about an order for this reader, when he fetches it. */
function writtenKinds(backend: Backend, order: Order, caller: Caller): DocumentType[] {
  const isOwn = isOwnOrder(order, caller);
  const isPlatforms = order.origin === OrderOrigin.MARKETPLACE;
  const isDelivered = order.status === OrderStatus.COMPLETED;
  // A completed order without a stored proof gets one from startProof; before completion a missing
  // proof just means that nothing is proven.
  const proof = backend.store.proofs.get(order.id) ?? (isDelivered ? startProof(backend, order) : undefined);
  // A single submitted checkpoint is enough.
  const isProven = proof?.checkpoints.some(({ submittedAt }) => submittedAt) ?? false;
  // The rows also set the order of the list. A delivered order of the reader's own that did not
  // come from the marketplace yields a delivery note but no receipt.
  const offers: [DocumentType, boolean][] = [
    [DocumentType.ORDER_RECEIPT, isDelivered && isOwn && isPlatforms],
    [DocumentType.DELIVERY_NOTE, isDelivered],
    [DocumentType.DRIVER_EARNINGS_STATEMENT, isDelivered && isPlatforms && isCarriedBy(order, caller)],
    [DocumentType.POD_SUMMARY, isProven],
    [DocumentType.POD_EVIDENCE_BUNDLE, isProven],
    [DocumentType.SUBCONTRACT_ORDER, isOwn && !!(order.carrierEngagement ?? order.assignment?.externalAssignee)],
    [DocumentType.CARGO_INSURANCE_CONFIRMATION, isOwn && order.cargoInsurance !== undefined],
  ];
  return offers.flatMap(([kind, isOffered]) => (isOffered ? [kind] : []));
}

function writtenDocument(order: Order, kind: DocumentType): Document {
  // findDocument cuts the id at the first colon to get the order back, so the order's id must not
  // contain one.
  const id = `${order.id}:${kind}`;
  const display = { issuedAt: order.updatedAt, sourceDocumentId: id, sourceOrderIds: [order.id] };
  // The artifact carries no file name, which leaves createDocumentDownload to compose it. The
  // display is set on the document too, because sorting and filtering read it there.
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
      artifacts: [{ id, format: papers.get(kind)?.format ?? DocumentFormat.PDF }],
      display,
    },
    display,
  });
}

/** An order's documents as far as they concern the reader, invoices first. */
export function documentsOf(backend: Backend, order: Order, caller: Caller): Document[] {
  const { store } = backend;
  // Has to precede the listing, or invoices issued by this very call would be absent from it.
  issueDueInvoices(backend, order);
  const kept = store.documents
    .list()
    .filter((document) => document.sourceResourceId === order.id && concerns(document, caller));
  return [...kept, ...writtenKinds(backend, order, caller).map((kind) => writtenDocument(order, kind))];
}
