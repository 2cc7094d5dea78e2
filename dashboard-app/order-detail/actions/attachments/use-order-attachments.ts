import { createClient } from "@connectrpc/connect";
import { useQuery } from "@connectrpc/connect-query";
import { useMutation } from "@tanstack/react-query";
import { orderTransport as transport } from "#app/runtime";
import {
  internalOrderAttachmentTransfer,
  type SelectedAttachment,
  toOrderDocumentAttachmentKind,
  uploadOrderDocumentAttachments,
} from "#app/transport-documents";
import { type OrderDocumentAttachment, OrderService } from "#sdk/gen/orders/v1/order_pb";

const orders = createClient(OrderService, transport);
const meta = { silent: true };
const NONE: OrderDocumentAttachment[] = [];

/** The files that people have added to an order, and ways to add and remove some. */
export function useOrderAttachments(orderId: string, enabled: boolean) {
  const { data, refetch, ...query } = useQuery(
    OrderService.method.listOrderDocumentAttachments,
    { orderId },
    { transport, meta, enabled },
  );

  const add = useMutation({
    mutationFn: async (selection: readonly SelectedAttachment[]) => {
      const items = selection.map(({ file, ...more }) => ({ ...more, body: file, fileName: file.name }));
      const uploads = await uploadOrderDocumentAttachments(items, internalOrderAttachmentTransfer);
      const attachments = uploads.map(({ uploadId, fileName, kind }) => ({
        uploadId,
        fileName,
        kind: toOrderDocumentAttachmentKind(kind),
      }));
      await orders.attachOrderDocuments({ orderId, attachments });
    },
    onSuccess: () => refetch(),
    meta,
  });

  const remove = useMutation({
    mutationFn: (attachmentId: string) => orders.removeOrderDocumentAttachment({ orderId, attachmentId }),
    onSuccess: () => refetch(),
    meta,
  });

  return { ...query, refetch, attachments: data?.attachments ?? NONE, add, remove };
}
