/*
 * Finds the finished revision of an order's document and asks the service for an address where its
 * file can be fetched. An export runs in three requests: list the order's documents, read the
 * first with its revisions, create the download. A document that is absent or unfinished raises
 * DocumentStillPreparingError, while a failed rendering or a missing address raises a plain Error,
 * so callers can tell waiting from failure. A caller that already knows the document id can go
 * straight to the last step.
 */
import { type Client, createClient } from "@connectrpc/connect";
import { assertFileTransferReady, documentTransport } from "#app/runtime";
import {
  DocumentFormat,
  DocumentRenderStatus,
  type DocumentRevision,
  DocumentService,
  DocumentType,
} from "#sdk/gen/documents/v1/documents_pb";

/** The document will come, but its file is not made yet. */
export class DocumentStillPreparingError extends Error {
  override readonly name = "DocumentStillPreparingError";
  constructor(
    readonly documentId: string,
    readonly label: string,
  ) {
    // The documentId is empty when the listing held no document at all.
    super(`${label} is still being prepared.`);
  }
}

/** Where a document can be fetched for a while, and what it is. */
export type OrderDocumentDownload = {
  documentId: string;
  revisionId: string;
  downloadUrl: string;
  fileName: string;
  contentType: string;
  artifactSha256: string;
  artifactSizeBytes: number;
  /**
   * Set only by exportOrderDocument, and only if the revision shows a number that is not blank.
   */
  documentNumber?: string;
};

export type ExportKind = {
  kind: DocumentType;
  format: DocumentFormat;
  /** Begins the messages of failures. */
  failureLabel: string;
};

/** An order's id, or one document among several of a kind. */
export type OrderDocumentRequest = string | { orderId: string; sourceDocumentId?: string; kind?: DocumentType };

export type DocumentsClient = Pick<
  Client<typeof DocumentService>,
  "listDocuments" | "getDocument" | "createDocumentDownload"
>;

const documents = createClient(DocumentService, documentTransport);
const LISTED = 20;

/** The finished version of an order's document; fails while there is none. */
async function resolveFinalDocumentRevision(
  request: Exclude<OrderDocumentRequest, string>,
  { kind, failureLabel }: ExportKind,
  client: DocumentsClient,
): Promise<{ documentId: string; revision: DocumentRevision }> {
  const sourceResourceId = request.orderId.trim();
  const listed = await client.listDocuments({
    sourceResourceId,
    kind: request.kind ?? kind,
    pageSize: LISTED,
    pageToken: "",
  });
  // Only the first listed document is looked at, so the order in which the service lists them
  // decides.
  const documentId = listed.documents[0]?.id;
  if (!documentId) throw new DocumentStillPreparingError("", failureLabel);
  const { document, revisions } = await client.getDocument({ documentId });
  const sourceId = request.sourceDocumentId?.trim();
  // A source id is sought among all revisions, not just the latest, because one document may hold
  // several sources. A blank source id counts as none and takes the latest revision.
  const revision = sourceId
    ? revisions.find(({ display }) => display?.sourceDocumentId.trim() === sourceId)
    : document?.latestRevision;
  if (!document || !revision) throw new DocumentStillPreparingError(documentId, failureLabel);
  if (revision.state === DocumentRenderStatus.FINAL) return { documentId, revision };
  // FINAL has returned already, so whatever is neither final nor failed is treated as still on its
  // way; only FAILED reaches the lines below.
  if (revision.state !== DocumentRenderStatus.FAILED) throw new DocumentStillPreparingError(documentId, failureLabel);
  const { failureCode } = revision;
  throw new Error(failureCode ? `${failureLabel} failed (${failureCode}).` : `${failureLabel} could not be prepared.`);
}

export async function createOrderDocumentDownload(
  request: { documentId: string; revisionId?: string; format?: DocumentFormat },
  client: DocumentsClient = documents,
): Promise<OrderDocumentDownload> {
  // Checked here as well as in exportOrderDocument, because this function is also called on its
  // own; there the check comes before the listing requests.
  assertFileTransferReady();
  const documentId = request.documentId.trim();
  // A missing revision goes out as empty text, and the result repeats that empty text rather than
  // the id of the revision served.
  const revisionId = request.revisionId?.trim() ?? "";
  const format = request.format ?? DocumentFormat.UNSPECIFIED;
  const { url, fileName, contentType, sha256, byteSize } = await client.createDocumentDownload({
    documentId,
    revisionId,
    format,
  });
  // A blank address is refused here, so that a caller never gets a download without one.
  if (!url.trim()) throw new Error("Document download URL is missing.");
  return {
    documentId,
    revisionId,
    downloadUrl: url,
    fileName,
    contentType,
    artifactSha256: sha256,
    artifactSizeBytes: Number(byteSize),
  };
}

/** Where the finished document of an order can be fetched. */
export async function exportOrderDocument(
  request: OrderDocumentRequest,
  kind: ExportKind,
  client: DocumentsClient = documents,
): Promise<OrderDocumentDownload> {
  assertFileTransferReady();
  const wanted = typeof request === "string" ? { orderId: request } : request;
  const { documentId, revision } = await resolveFinalDocumentRevision(wanted, kind, client);
  const download = await createOrderDocumentDownload(
    { documentId, revisionId: revision.id, format: kind.format },
    client,
  );
  const documentNumber = revision.display?.documentNumber.trim();
  // Spreading an undefined or empty number adds nothing, so the key is absent instead of blank.
  return { ...download, ...(documentNumber && { documentNumber }) };
}

/** Customer documents for tax purposes, by the words in which screens name their kinds. */
export type CustomerTaxDocumentKind = "customer_tax_invoice" | "customer_service_fee_invoice";

/**
 * Only the service fee kind is tested; the other one is the fallback.
 */
export const taxDocumentTypeForKind = (kind: CustomerTaxDocumentKind): DocumentType =>
  kind === "customer_service_fee_invoice"
    ? DocumentType.CUSTOMER_SERVICE_FEE_INVOICE
    : DocumentType.CUSTOMER_TAX_INVOICE;
