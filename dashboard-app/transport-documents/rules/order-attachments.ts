import { timestampMs } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError } from "@connectrpc/connect";
import { platformNow, refusedFor } from "#app/runtime";
import type { RefusalReason } from "#sdk/errors";
import { type OrderDocumentAttachment, OrderDocumentAttachmentKind } from "#sdk/gen/orders/v1/order_pb";

const CONTENT_TYPES = ["application/pdf", "image/jpeg", "image/png"] as const;

export type AttachmentContentType = (typeof CONTENT_TYPES)[number];

/** What file pickers offer. */
export const ORDER_DOCUMENT_ATTACHMENT_ACCEPT = CONTENT_TYPES.join(",");
export const ORDER_DOCUMENT_ATTACHMENT_MAX_BYTES = 10_485_760;
export const ORDER_DOCUMENT_ATTACHMENT_MAX_COUNT = 60;

/** A download or upload that ends sooner could end while it is used. */
const DOWNLOAD_MARGIN_MS = 30_000;
const UPLOAD_MARGIN_MS = 60_000;

const typesByExtension = new Map<string, AttachmentContentType>([
  ["pdf", "application/pdf"],
  ["jpg", "image/jpeg"],
  ["jpeg", "image/jpeg"],
  ["png", "image/png"],
]);

/** The type under which a chosen file is attached; nothing for files that orders do not take. */
export function resolveAttachmentContentType({
  mimeType = "",
  fileName,
}: {
  mimeType?: string;
  fileName: string;
}): AttachmentContentType | undefined {
  const type = mimeType.trim().toLowerCase();
  const known = CONTENT_TYPES.find((accepted) => accepted === type);
  if (known) return known;
  if (type === "image/jpg") return "image/jpeg";
  return typesByExtension.get(fileName.trim().toLowerCase().split(".").at(-1) ?? "");
}

export const toOrderDocumentAttachmentKind = (kind: string): OrderDocumentAttachmentKind =>
  kind === "delivery_note" ? OrderDocumentAttachmentKind.DELIVERY_NOTE : OrderDocumentAttachmentKind.OTHER;

export const isImageAttachment = ({ contentType }: Pick<OrderDocumentAttachment, "contentType">): boolean =>
  contentType.trim().toLowerCase().startsWith("image/");

/** The e-mail from which an order was made stays with it. */
export const isRemovableAttachment = ({ kind }: Pick<OrderDocumentAttachment, "kind">): boolean =>
  kind !== OrderDocumentAttachmentKind.SOURCE_DOCUMENT;

export function hasFreshDownloadUrl(
  { downloadUrl, downloadUrlExpiresAt }: Pick<OrderDocumentAttachment, "downloadUrl" | "downloadUrlExpiresAt">,
  now = platformNow(),
): boolean {
  if (!downloadUrl.trim()) return false;
  return !downloadUrlExpiresAt || timestampMs(downloadUrlExpiresAt) > now + DOWNLOAD_MARGIN_MS;
}

/**
 * Whether files that were uploaded for an order still wait for it. For drafts that are taken up again later.
 * @public
 */
export function areAttachmentUploadsValid(
  uploadIds: readonly string[] | undefined,
  expiresAt: string | undefined,
  now = platformNow(),
): boolean {
  if (!uploadIds?.some((id) => id.trim())) return true;
  return Date.parse(expiresAt ?? "") > now + UPLOAD_MARGIN_MS;
}

const isPreconditionMissing = (error: unknown, reason: RefusalReason): boolean =>
  ConnectError.from(error).code === Code.FailedPrecondition && refusedFor(error, reason) !== undefined;

export const isAttachmentUploadUnavailableError = (error: unknown): boolean =>
  isPreconditionMissing(error, "ORDER_DOCUMENT_ATTACHMENT_UPLOAD_UNAVAILABLE");

export const isAttachmentInUseError = (error: unknown): boolean =>
  isPreconditionMissing(error, "ORDER_DOCUMENT_ATTACHMENT_IN_USE");
