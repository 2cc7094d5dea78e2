/*
 * Reads an order's attachments through a query and offers two changes, adding and removing, which
 * both refetch that query on success. Adding takes two steps: the files are uploaded first, then
 * their upload ids are attached to the order in one request.
 */
import { createClient } from "@connectrpc/connect";
import { useQuery } from "@connectrpc/connect-query";
import { hasFailedToLoad, orderTransport as transport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  internalOrderAttachmentTransfer,
  type SelectedAttachment,
  toOrderDocumentAttachmentKind,
  uploadOrderDocumentAttachments,
} from "#app/transport-documents";
import { type OrderDocumentAttachment, OrderService } from "#sdk/gen/orders/v1/order_pb";

const orders = createClient(OrderService, transport);
const meta = { silent: true };
/**
 * One shared array, so that the result keeps its identity between renders while there is no data.
 */
const NONE: OrderDocumentAttachment[] = [];

/** The files that people have added to an order, and ways to add and remove some. */
export function useOrderAttachments(orderId: string, enabled: boolean) {
  const query = useQuery(OrderService.method.listOrderDocumentAttachments, { orderId }, { transport, meta, enabled });

  const { data, refetch, isLoading } = query;
  // Asks the server directly, so the checks below do not rely on what the query holds.
  const list = async () => (await orders.listOrderDocumentAttachments({ orderId })).attachments;
  const add = useChange({
    send: async (selection: readonly SelectedAttachment[]): Promise<unknown> => {
      const items = selection.map(({ file, ...more }) => ({ ...more, body: file, fileName: file.name }));
      const uploads = await uploadOrderDocumentAttachments(items, internalOrderAttachmentTransfer);
      const attachments = uploads.map(({ uploadId, fileName, kind }) => ({
        uploadId,
        fileName,
        kind: toOrderDocumentAttachmentKind(kind),
      }));
      return orders.attachOrderDocuments({ orderId, attachments });
    },
    // All files of a selection are attached at once.
    ifUnanswered: {
      newIn: list,
      held: () => data?.attachments,
      // For a selection of a.pdf and b.pdf only a.pdf is looked for.
      isIt: ({ fileName }, [first]) => fileName === first?.file.name,
    },
    onSuccess: () => refetch(),
  });

  const remove = useChange({
    send: async (attachmentId: string): Promise<unknown> =>
      orders.removeOrderDocumentAttachment({ orderId, attachmentId }),
    // Gives true once the id is gone, also for an empty list, and undefined rather than false
    // while it is still there.
    ifUnanswered: async (attachmentId) => (await list()).every(({ id }) => id !== attachmentId) || undefined,
    onSuccess: () => refetch(),
  });

  return { attachments: data?.attachments ?? NONE, isLoading, hasFailed: hasFailedToLoad(query), refetch, add, remove };
}
