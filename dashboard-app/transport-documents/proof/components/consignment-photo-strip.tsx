/*
 * Lists photos as tiles and opens them in the lightbox. Photos with an address become lightbox
 * items, the others keep a tile with a pending icon that can't be clicked. The tiles and the
 * lightbox share one state, the index of the opened item.
 */
import type { Timestamp } from "@bufbuild/protobuf/wkt";
import { ImageUp } from "lucide-react";
import { useState } from "react";
import { ProofOfDeliveryArtifactKind } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import type { ConsignmentPhotoEntry } from "../rules/consignment-photos";
import type { PodMediaItem } from "../rules/media-review";
import { ProofOfDeliveryArtifactPreview } from "./artifact-preview";
import { MediaLightbox } from "./media-lightbox";

type ConsignmentPhotoStripProps = {
  photos: readonly ConsignmentPhotoEntry[];
  /** What the photos show. */
  label: string;
  formatTimestamp: (time: Timestamp | undefined) => string;
};

/** The photos of a consignment note as small tiles, each of which opens large. */
export function ConsignmentPhotoStrip({ photos, label, formatTimestamp }: ConsignmentPhotoStripProps) {
  const t = useTranslations("consignments.photos");
  // Counts within `items`, not within `photos`; undefined means closed.
  const [opened, setOpened] = useState<number>();
  // Has to come after the hooks, which must run on every render.
  if (photos.length === 0) return null;
  // The number in the label follows the place among all photos. If the second of three has no
  // address, the third is still called number 3 although its index in `items` is 1.
  const items = photos.flatMap(({ key, url, capturedAt }, position): PodMediaItem[] => {
    if (!url) return [];
    const alt = t("open", { label, number: position + 1 });
    const kind = ProofOfDeliveryArtifactKind.PHOTO;
    return [{ artifactId: key, downloadUrl: url, kind, contentType: "", capturedAt, caption: label, alt }];
  });
  return (
    <>
      <ul className="flex flex-wrap gap-2">
        {photos.map(({ key }) => {
          // Searches by key because the two lists can differ in length. A photo without an address
          // gives -1, so `item` is undefined and the pending icon shows. Keys must be unique, or a
          // tile would open the first match.
          const index = items.findIndex(({ artifactId }) => artifactId === key);
          const item = items[index];
          return (
            <li key={key} className="size-12 overflow-hidden rounded-md border bg-trovela-surface">
              {item ? (
                <button
                  type="button"
                  aria-label={item.alt}
                  onClick={() => setOpened(index)}
                  className="size-full outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset"
                >
                  <ProofOfDeliveryArtifactPreview artifact={item} size="tile" fallbackLabel="" />
                </button>
              ) : (
                <span
                  role="img"
                  aria-label={t("pending")}
                  title={t("pending")}
                  className="flex size-full items-center justify-center text-trovela-grey"
                >
                  <ImageUp aria-hidden="true" className="size-5" />
                </span>
              )}
            </li>
          );
        })}
      </ul>
      <MediaLightbox
        context={opened === undefined ? undefined : { title: label, items, orderId: "" }}
        index={opened ?? 0}
        onIndexChange={setOpened}
        onClose={() => setOpened(undefined)}
        formatTimestamp={formatTimestamp}
      />
    </>
  );
}
