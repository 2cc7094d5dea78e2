/*
 * Lists and bundles the papers of a tour's delivered orders. Both methods start from the same
 * selection, which also checks through findTour that the caller may see the tour. The list only
 * counts, while the download writes the papers anew, zips them in memory and leaves the archive in
 * storage under a link that expires.
 */
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type ServiceImpl } from "@connectrpc/connect";
import { strToU8, zipSync } from "fflate";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { type DocumentService, DocumentType } from "#sdk/gen/documents/v1/documents_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { referenceOf, writeOrderPaper } from "../documents/order-paper";
import { callerOf } from "../rpc/caller-context";
import { notFound } from "../rpc/refusal";
import { findTour } from "./tour-changes";

const KINDS = [
  [DocumentType.POD_SUMMARY, "Zustellnachweis"],
  [DocumentType.DELIVERY_NOTE, "Lieferschein"],
] as const;

/** The papers of a tour's delivered orders, one by one or in one file. */
export function tourDocumentMethods(backend: Backend): Partial<ServiceImpl<typeof DocumentService>> {
  const { store, storage } = backend;
  function deliveredOrders(caller: Caller, tourId: string): Order[] {
    // Orders have more than one stop on a tour, and the set keeps them from being listed twice.
    // Ids without a stored order drop out.
    const ids = new Set(findTour(backend, caller, tourId).stops.map(({ orderId }) => orderId));
    const orders = [...ids].flatMap((id) => store.orders.get(id) ?? []);
    return orders.filter(({ status }) => status === OrderStatus.COMPLETED);
  }
  return {
    listTourDocuments: ({ tourId }, context) => {
      const orders = deliveredOrders(callerOf(context), tourId);
      // There is one paper of each kind per order, so three delivered orders give a total of three
      // for each kind.
      const countsOf = (count: number) => KINDS.map(([kind]) => ({ kind, count }));
      return {
        orders: orders.map(({ id }) => ({ orderId: id, documents: countsOf(1) })),
        totals: orders.length > 0 ? countsOf(orders.length) : [],
        zipAvailable: orders.length > 0,
      };
    },

    createTourDocumentsDownload: async ({ tourId }, context) => {
      const orders = deliveredOrders(callerOf(context), tourId);
      if (orders.length === 0) throw new ConnectError("there are no documents", Code.FailedPrecondition);
      // The archive opens with a table of contents, one order reference per line.
      const files: Record<string, Uint8Array> = { "Inhalt.txt": strToU8(orders.map(referenceOf).join("\n")) };
      for (const order of orders) {
        for (const [, title] of KINDS)
          files[`${title}-${referenceOf(order)}.pdf`] = await writeOrderPaper(title, order);
      }
      const bytes = zipSync(files);
      // The last six characters of the id make the name: an id ending in ab12cd gives
      // tour-AB12CD.zip.
      const fileName = `tour-${tourId.slice(-6).toUpperCase()}.zip`;
      const contentType = "application/zip";
      // The archive has to be written first, since the link and its expiry come from the stored
      // file.
      const download = storage.download(storage.write({ fileName, contentType }, bytes));
      if (!download) throw notFound("document");
      const { url, expiresAt } = download;
      return { url, fileName, contentType, byteSize: BigInt(bytes.length), expiresAt: timestampFromDate(expiresAt) };
    },
  };
}
