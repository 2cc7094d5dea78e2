/*
 * Keeps the documents of orders in two steps: an upload is reserved and registered as waiting, and
 * attaching it later files it under an order. The third argument of `store.orderAttachments.put`
 * decides where an entry belongs, and `list` and `ownerOf` go by it. Attaching and removing pass
 * through `filedOrder`, while listing needs only an order that `findOrder` yields. Entries are
 * returned with download links where the storage offers a download.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import {
  type Order,
  type OrderDocumentAttachment,
  OrderDocumentAttachmentKind,
  OrderDocumentAttachmentSchema,
  type OrderService,
} from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { writeOrderPaper } from "../documents/order-paper";
import { callerOf, callerWith } from "../rpc/caller-context";
import { notFound, refusal } from "../rpc/refusal";
import { isOfFleet, isOwnOrder } from "./order-access";
import { findOrder } from "./order-changes";

/** Reserves a place in the storage, for a file that belongs to an order or will. */
export function prepareUpload({ storage }: Backend, fileName: string, contentType: string) {
  const { expiresAt, ...upload } = storage.prepareUpload({ fileName, contentType });
  return { ...upload, expiresAt: timestampFromDate(expiresAt) };
}

/** The files of an order. */
export function orderFileMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  const { store, clock, storage } = backend;

  const withDownload = (attachment: OrderDocumentAttachment) => {
    // Links expire, so they are asked for anew with each reply and set on the attachment itself.
    // An entry with nothing to download yet is returned as it is.
    const download = storage.download(attachment.id);
    if (!download) return attachment;
    attachment.downloadUrl = download.url;
    attachment.downloadUrlExpiresAt = timestampFromDate(download.expiresAt);
    return attachment;
  };

  /** Papers still come when the goods are delivered. */
  function filedOrder(context: HandlerContext, orderId: string): Order {
    const caller = callerWith(context, "fleetControl");
    const order = findOrder(backend, caller, orderId);
    // Owning the order is not enough: it must also be of the fleet, so a customer who owns an
    // order can't file papers through here.
    const isOwn = isOwnOrder(order, caller) && isOfFleet(order);
    if (!isOwn) throw refusal(Code.PermissionDenied, "ORDER_NOT_FLEET_INTERNAL", "the order belongs to somebody else");
    return order;
  }

  return {
    prepareInternalOrderDocumentAttachmentUpload: ({ kind, fileName, contentType }, context) => {
      const caller = callerWith(context, "fleetControl");
      const upload = prepareUpload(backend, fileName, contentType);
      const attachment = create(OrderDocumentAttachmentSchema, { id: upload.uploadId, fileName, kind, contentType });
      // The attachment takes over the upload's id, which is how `attachOrderDocuments` finds it
      // again. Until then it is filed under the organization, so no order lists it.
      store.orderAttachments.put(attachment.id, attachment, `waiting/${caller.organizationId}`);
      return upload;
    },

    listOrderDocumentAttachments: async ({ orderId, kind }, context) => {
      const order = findOrder(backend, callerOf(context), orderId);
      const attachments = store.orderAttachments.list(order.id).filter((entry) => !kind || entry.kind === kind);
      for (const attachment of attachments) {
        // The papers that the platform begins with are written when somebody wants to see them.
        if (storage.describe(attachment.id)) continue;
        const isNote = attachment.kind === OrderDocumentAttachmentKind.DELIVERY_NOTE;
        // Only the last extension is cut off: "terms.v2.pdf" gives the title "terms.v2".
        const title = isNote ? "Lieferschein" : attachment.fileName.replace(/\.\w+$/, "");
        // Waiting for each paper here means it is written before `withDownload` asks the storage
        // for its link.
        storage.write(attachment, await writeOrderPaper(title, order));
      }
      return { attachments: attachments.map(withDownload) };
    },

    attachOrderDocuments: ({ orderId, attachments }, context) => {
      const order = filedOrder(context, orderId);
      for (const { uploadId, fileName, kind } of attachments) {
        const waiting = store.orderAttachments.get(uploadId);
        if (!waiting) throw notFound("upload");
        // Empty fields keep what was given when the upload was prepared.
        Object.assign(waiting, { fileName: fileName || waiting.fileName, kind: kind || waiting.kind });
        waiting.createdAt = timestampFromDate(clock.now());
        // Storing the same id again with the order as owner moves the entry from the waiting ones
        // to the order.
        store.orderAttachments.put(uploadId, waiting, order.id);
      }
      // The reply has all documents of the order, not just those attached now.
      return { attachments: store.orderAttachments.list(order.id).map(withDownload) };
    },

    removeOrderDocumentAttachment: ({ orderId, attachmentId }, context) => {
      const order = filedOrder(context, orderId);
      const attachment = store.orderAttachments.get(attachmentId);
      // Checking the owner keeps a caller from removing another order's document, or one still
      // waiting, by its id; both are answered as not found.
      if (!attachment || store.orderAttachments.ownerOf(attachmentId) !== order.id) throw notFound("document");
      // A document is held as soon as one artifact at one checkpoint of the order's proof refers
      // to it. Source documents are held in the check below even without a proof.
      const isSigned = store.proofs
        .get(order.id)
        ?.checkpoints.some(({ artifacts }) =>
          artifacts.some(({ sourceDocumentAttachmentId }) => sourceDocumentAttachmentId === attachmentId),
        );
      if (isSigned || attachment.kind === OrderDocumentAttachmentKind.SOURCE_DOCUMENT) {
        throw refusal(Code.FailedPrecondition, "ORDER_DOCUMENT_ATTACHMENT_IN_USE", "a signed proof uses this document");
      }
      store.orderAttachments.delete(attachmentId);
      return {};
    },
  };
}
