/*
 * Lists the orders of a tour that have documents, with a count for each kind, and offers them
 * together as one download. The list comes from a query on the tour's id; a click on an order
 * hands its id to the parent, which opens it. The download is a separate call whose failure is
 * translated into the section's error message. Until the list has arrived, or when it is empty,
 * nothing is drawn.
 */
import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { useQuery } from "@connectrpc/connect-query";
import { Archive, FileText } from "lucide-react";
import { OrderDocumentsSection } from "#app/order-detail/components";
import { formatOrderReference } from "#app/orders";
import { documentTransport as transport, useDashboardPlatform } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { saveDownload } from "#app/transport-documents";
import { DocumentService, DocumentType, type TourDocumentCount } from "#sdk/gen/documents/v1/documents_pb";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";

const documents = createClient(DocumentService, transport);
const meta = { silent: true };

/**
 * Document kinds that have a label, each with its translation key. A kind that is not listed here
 * is left out of the summaries without an error.
 */
const kindKeys = new Map([
  [DocumentType.POD_SUMMARY, "proofOfDelivery"],
  [DocumentType.ECMR, "ecmr"],
  [DocumentType.PAPER_CMR, "paperCmr"],
  [DocumentType.DELIVERY_NOTE, "deliveryNote"],
] as const);

/**
 * Error codes with a message of their own; any other code falls back to "downloadFailed".
 */
const failureKeys = new Map([
  [Code.FailedPrecondition, "tooLarge"],
  [Code.DataLoss, "integrity"],
] as const);

type TourDocumentsMenuProps = { tour: Tour; onOpenOrder: (orderId: string) => void };

/** The papers of a tour's orders, also all of them in one file. */
export function TourDocumentsMenu({ tour, onOpenOrder }: TourDocumentsMenuProps) {
  const t = useTranslations("tourSheet.documents");
  const tMenu = useTranslations("orderSheet.documents");
  const { capabilities } = useDashboardPlatform();
  const { data } = useQuery(DocumentService.method.listTourDocuments, { tourId: tour.id }, { transport, meta });
  const download = useChange({
    send: async () => {
      // Two steps in one change: the server first prepares the download, then its answer is saved.
      // An error in either one ends up in download.error, and isPending covers both.
      await saveDownload(await documents.createTourDocumentsDownload({ tourId: tour.id }));
    },
    ifUnanswered: "again",
  });
  // Turns counts into one line of text, for the whole tour as well as for a single order. Two
  // proofs of delivery and zero eCMRs give just the text for the two proofs, since zero counts are
  // dropped.
  const textOf = (counts: readonly TourDocumentCount[]) =>
    joinFacts(
      counts.flatMap(({ kind, count }) => {
        // The map's type accepts only the four listed kinds as keys; the cast lets any kind be
        // looked up, and an unlisted one gives undefined.
        const key = kindKeys.get(kind as never);
        return key && count > 0 ? t(key, { count }) : [];
      }),
    );
  // This also covers a list that could not be read, so the error message below speaks of the
  // download and not of the list. It stands after the hooks, which must run on each render.
  if (!data || data.orders.length === 0) return null;
  // ConnectError.from also accepts errors that did not come from the server; a plain one gets the
  // code Unknown, which is not in the map, and so reads "downloadFailed". Without an error the
  // value stays falsy and no message is shown.
  const failure =
    download.error && (failureKeys.get(ConnectError.from(download.error).code as never) ?? "downloadFailed");
  return (
    <OrderDocumentsSection
      title={tMenu("menu")}
      statusLabel={textOf(data.totals)}
      defaultOpen={false}
      loadingMessage={tMenu("loading")}
      errorMessage={failure ? t(failure) : undefined}
      buttons={[
        ...data.orders.map(({ orderId, documents: counts }) => ({
          key: orderId,
          label: formatOrderReference(orderId),
          description: textOf(counts),
          icon: FileText,
          // The zip button that may follow this list needs two things: a platform that can
          // transfer files by presigned links, and a server that says a zip is available.
          onClick: () => onOpenOrder(orderId),
        })),
        ...(capabilities.presignedFileTransfers && data.zipAvailable
          ? [
              {
                key: "zip",
                label: t("downloadAll"),
                icon: Archive,
                pending: download.isPending,
                onClick: () => download.mutate(),
              },
            ]
          : []),
      ]}
    />
  );
}
