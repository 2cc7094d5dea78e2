/*
 * Keeps order papers as numbered versions and answers checks on them. Archiving compares a hash of
 * the order's status and addresses with that of the latest version: if they match, the stored PDF
 * comes back, otherwise the next version is written with a check code and a link that carries its
 * key. Verification starts from such a key and joins the archived record with the order as it
 * stands now.
 */
import { createHash } from "node:crypto";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { VerifyDeliveryDocumentResponse } from "#sdk/gen/documents/v1/consignments_pb";
import { type Document, DocumentType } from "#sdk/gen/documents/v1/documents_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { carrierOf } from "../consignments/notes";
import { notFound } from "../rpc/refusal";
import { referenceOf, writeOrderPaper } from "./order-paper";

/**
 * A version counts as sealed this many milliseconds after its issue; until then the answer leaves
 * sealedAt out.
 */
const SEAL_MS = 5000;

type Archived = {
  documentId: string;
  orderId: string;
  kind: DocumentType;
  revision: number;
  issuedAt: string;
  sourceSha256: string;
  pdfSha256: string;
};

/** The papers that carry a check code. */
export const isArchived = (kind: DocumentType): boolean =>
  [DocumentType.DELIVERY_NOTE, DocumentType.POD_SUMMARY].includes(kind);

const sha256 = (content: string | Uint8Array) => createHash("sha256").update(content).digest();

/**
 * The first half is the same for all versions of a document, the second differs by revision. Equal
 * inputs give an equal key, so the latest record can be found from the id and revision alone.
 */
const versionKey = (documentId: string, revision: number) =>
  [`document/${documentId}`, `revision/${documentId}/${revision}`]
    .map((part) => sha256(part).toString("base64url").slice(0, 22))
    .join(".");

/** An order's paper as it was first written. Once the order has changed, it is a new version. */
export async function archivePaper(backend: Backend, document: Document, order: Order, title: string) {
  const { store, storage, clock } = backend;
  const { id: documentId, kind } = document;
  const latestKey = `archived-latest/${documentId}`;
  // Only these fields decide whether a new version is due. A change to internalReference alone,
  // for example, gives back the earlier PDF.
  const source = [
    order.status,
    order.pickup?.address,
    order.stops.map(({ address }) => address),
    order.dropoff?.address,
  ];
  const sourceSha256 = sha256(JSON.stringify([documentId, source])).toString("hex");
  // Revision 0 means that nothing has been archived yet, so the first paper becomes revision 1.
  const revision = Number(store.values.get(latestKey) ?? 0);
  const known = store.values.get(`archived/${versionKey(documentId, revision)}`) as Archived | undefined;
  const kept = known?.sourceSha256 === sourceSha256 ? storage.read(`${documentId}/${revision}`) : undefined;
  if (kept) return kept;

  const key = versionKey(documentId, revision + 1);
  // Sixteen hex digits in groups of four: 0123456789abcdef becomes 0123 4567 89AB CDEF. The
  // lookahead keeps a space from following the last group.
  const code = sourceSha256
    .slice(0, 16)
    .toUpperCase()
    .replace(/.{4}(?=.)/g, "$& ");
  const paper = await writeOrderPaper(title, order, [`Prüfcode ${code}`, `${backend.origin}/de/verify#${key}`]);
  storage.write({ id: `${documentId}/${revision + 1}`, fileName: title, contentType: "application/pdf" }, paper);
  store.values.set(latestKey, revision + 1);
  store.values.set(`archived/${key}`, {
    documentId,
    orderId: order.id,
    kind,
    revision: revision + 1,
    issuedAt: clock.now().toISOString(),
    sourceSha256,
    pdfSha256: sha256(paper).toString("hex"),
  } satisfies Archived);
  return paper;
}

/** What anybody may know who holds a paper's key. */
export function verifyDeliveryDocument(
  { store, accounts, clock }: Backend,
  key: string,
): Partial<Omit<VerifyDeliveryDocumentResponse, "$typeName" | "$unknown">> {
  const archived = store.values.get(`archived/${key}`) as Archived | undefined;
  const order = store.orders.get(archived?.orderId ?? "");
  if (!archived || !order) throw notFound("document");
  const issuedAt = new Date(archived.issuedAt);
  const sealedAt = new Date(issuedAt.getTime() + SEAL_MS);
  const issuer = accounts.organization.find(({ id }) => id === carrierOf(order));
  const prefix = archived.kind === DocumentType.POD_SUMMARY ? "ZN" : "LS";
  // The number is built from the issue year and the order, so versions issued in the same year
  // share it; revisionNumber tells them apart.
  return {
    documentNumber: `${prefix}-${issuedAt.getFullYear()}-${referenceOf(order)}`,
    kind: archived.kind,
    revisionNumber: archived.revision,
    latestRevisionNumber: Number(store.values.get(`archived-latest/${archived.documentId}`)),
    issuerLegalName: String(issuer?.name ?? ""),
    issuedAt: timestampFromDate(issuedAt),
    ...(sealedAt <= clock.now() && { sealedAt: timestampFromDate(sealedAt) }),
    orderReference: order.internalReference || `#${referenceOf(order)}`,
    orderId: order.id,
    sourceSha256: archived.sourceSha256,
    pdfSha256: archived.pdfSha256,
  };
}
