import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { createClient } from "@connectrpc/connect";
import { orderTransport, uploadToPresignedUrl } from "#app/runtime";
import { type OrderDocumentAttachmentKind, OrderService } from "#sdk/gen/orders/v1/order_pb";
import {
  type AttachmentContentType,
  ORDER_DOCUMENT_ATTACHMENT_MAX_COUNT,
  toOrderDocumentAttachmentKind,
} from "../rules/order-attachments";

/** A chosen file; `kind` is "delivery_note" or anything else. */
export type AttachmentItem = { body: Blob; fileName: string; contentType: AttachmentContentType; kind: string };

/** A file that waits in the storage for its order. */
export type UploadedAttachment = Omit<AttachmentItem, "body"> & { uploadId: string; expiresAt: string };

type Announcement = { kind: OrderDocumentAttachmentKind; fileName: string; contentType: string };

/** Where the storage takes a file, and the headers that it wants with it. */
type Place = { uploadId: string; uploadUrl: string; headers?: Record<string, string>; expiresAt?: Timestamp };

export type AttachmentTransfer = {
  prepare(file: Announcement): Promise<Place>;
  put(file: { url: string; body: Blob; contentType: string; headers?: Record<string, string> }): Promise<unknown>;
};

const CONCURRENCY = 3;

type UploadOptions = {
  concurrency?: number;
  /** Hears of each file that fails, and the others stay; without it, the first failure ends the whole. */
  onFailed?: (index: number) => void;
};

/** Uploads a selection, a few files at a time, and answers in its order. */
export async function uploadOrderDocumentAttachments(
  items: readonly AttachmentItem[],
  transfer: AttachmentTransfer,
  { concurrency = CONCURRENCY, onFailed }: UploadOptions = {},
): Promise<UploadedAttachment[]> {
  if (items.length > ORDER_DOCUMENT_ATTACHMENT_MAX_COUNT) throw new Error("At most 60 attachments are allowed.");
  const uploaded: UploadedAttachment[] = [];
  let next = 0;
  const upload = async (index: number) => {
    const item = items[index];
    if (!item) throw new Error("Attachment selection is invalid.");
    const { body, ...file } = item;
    const { fileName, contentType } = file;
    const kind = toOrderDocumentAttachmentKind(file.kind);
    const { uploadId, uploadUrl, headers, expiresAt } = await transfer.prepare({ kind, fileName, contentType });
    if (!expiresAt) throw new Error("Attachment upload expiry is missing.");
    await transfer.put({ url: uploadUrl, body, contentType, headers });
    uploaded[index] = { ...file, uploadId, expiresAt: timestampDate(expiresAt).toISOString() };
  };
  const work = async () => {
    while (next < items.length) {
      const index = next++;
      await upload(index).catch((error) => {
        if (!onFailed) throw error;
        onFailed(index);
      });
    }
  };
  const workers = Math.max(1, Math.min(concurrency, items.length));
  await Promise.all(Array.from({ length: workers }, work));
  return uploaded;
}

/** When the first of these files is thrown away, should no order have taken it. */
export const earliestAttachmentExpiry = (
  uploads: readonly Pick<UploadedAttachment, "expiresAt">[],
): string | undefined => uploads.map(({ expiresAt }) => expiresAt).sort()[0];

const orders = createClient(OrderService, orderTransport);

/** The way of files for a fleet's own orders. */
export const internalOrderAttachmentTransfer: AttachmentTransfer = {
  prepare: (file) => orders.prepareInternalOrderDocumentAttachmentUpload(file),
  async put({ url, body, contentType, headers }) {
    const { ok } = await uploadToPresignedUrl({ url, body, headers: { "content-type": contentType, ...headers } });
    if (!ok) throw new Error("Attachment upload failed.");
  },
};
