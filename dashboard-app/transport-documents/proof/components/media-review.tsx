/*
 * Draws a card for each stop of an order, with its pictures, the state of its requirements, and a
 * waiver if there is one. `podReviewCards` builds the cards from the record and the summary. The
 * cards hold no dialogs: a click reports upwards, and the review keeps what is opened or about to
 * be waived, so one lightbox and one waiver dialog serve all stops.
 */
import type { Timestamp } from "@bufbuild/protobuf/wkt";
import { Check, Circle } from "lucide-react";
import { useState } from "react";
import {
  ProofOfDeliveryCheckpointStatus,
  type ProofOfDeliveryRecord,
  type ProofOfDeliverySummary,
} from "#sdk/gen/orders/v1/order_pb";
import type { ProofOfDeliveryPolicy } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { useOrderEvidenceHost } from "../data/order-evidence-host";
import {
  type PodMediaItem,
  type PodReviewCard,
  podMediaItems,
  podRequirementStatuses,
  podReviewCards,
} from "../rules/media-review";
import { isWaivableCheckpointStatus, waiverActorKey, waiverReasonKey } from "../rules/waiver";
import { ProofOfDeliveryArtifactPreview } from "./artifact-preview";
import { MediaLightbox, type MediaLightboxContext } from "./media-lightbox";
import { type PodWaiveTarget, ProofOfDeliveryWaiverDialog, type WaiveCheckpoint } from "./waiver-dialog";

export type ProofOfDeliveryMediaReviewProps = {
  detail?: ProofOfDeliveryRecord | undefined;
  summary?: ProofOfDeliverySummary | undefined;
  /** Only for those who may let a stop pass without proof. */
  onWaiveCheckpoint?: WaiveCheckpoint | undefined;
  formatTimestamp: (time: Timestamp | undefined) => string;
  /**
   * Undefined leaves the address line out of the card.
   */
  resolveWaypointAddress: (waypointIndex: number) => string | undefined;
  onPreviewError?: (() => void) | undefined;
};

/** What was recorded at each stop of an order, and what is missing. */
export function ProofOfDeliveryMediaReview({
  detail,
  summary,
  onWaiveCheckpoint,
  formatTimestamp,
  resolveWaypointAddress,
  onPreviewError,
}: ProofOfDeliveryMediaReviewProps) {
  const t = useTranslations("orderSheet.proofOfDelivery");
  // Context and index are kept together, so the index always belongs to the items of the stop that
  // was clicked.
  const [opened, setOpened] = useState<{ context: MediaLightboxContext; index: number }>();
  // The stop whose waiver dialog is open; undefined while there is none.
  const [waived, setWaived] = useState<PodWaiveTarget>();
  // The policy in the full record goes before the one in the summary.
  const policy = detail?.policy ?? summary?.policy;
  // A card doesn't know its order, so the order id is added when it opens a picture. Without
  // `onWaiveCheckpoint` the cards get no `onWaive`, and both the button and the dialog stay away.
  // Paging updates the state only while something is opened, so a late call can't open the
  // lightbox again.
  return (
    <>
      <ul className="grid gap-3 sm:grid-cols-2">
        {podReviewCards(detail, summary, t).map((card) => (
          <StopProof
            key={card.key}
            card={card}
            policy={policy}
            address={resolveWaypointAddress(card.waypointIndex)}
            formatTimestamp={formatTimestamp}
            onPreviewError={onPreviewError}
            onOpen={(context, index) => setOpened({ context: { ...context, orderId: detail?.orderId ?? "" }, index })}
            onWaive={onWaiveCheckpoint && setWaived}
          />
        ))}
      </ul>
      <MediaLightbox
        context={opened?.context}
        index={opened?.index ?? 0}
        onIndexChange={(index) => setOpened((current) => current && { ...current, index })}
        onClose={() => setOpened(undefined)}
        formatTimestamp={formatTimestamp}
        onPreviewError={onPreviewError}
      />
      {onWaiveCheckpoint && (
        <ProofOfDeliveryWaiverDialog
          target={waived}
          onWaive={onWaiveCheckpoint}
          onOpenChange={(isOpen) => !isOpen && setWaived(undefined)}
        />
      )}
    </>
  );
}

type StopProofProps = {
  card: PodReviewCard;
  policy: ProofOfDeliveryPolicy | undefined;
  address: string | undefined;
  formatTimestamp: (time: Timestamp | undefined) => string;
  onPreviewError: (() => void) | undefined;
  /**
   * The context comes without the order id, which the review fills in.
   */
  onOpen: (context: Omit<MediaLightboxContext, "orderId">, index: number) => void;
  /**
   * Undefined for users who may not waive; the card then shows no button.
   */
  onWaive: ((target: PodWaiveTarget) => void) | undefined;
};

function StopProof({ card, policy, address, formatTimestamp, onPreviewError, onOpen, onWaive }: StopProofProps) {
  const t = useTranslations("orderSheet.proofOfDelivery");
  const tReview = useTranslations("proofReview");
  const { presignedFileTransfers } = useOrderEvidenceHost();
  const { side, title, checkpoint, submittedAt } = card;
  // If the host has no presigned transfers, the list is empty. The tiles and the requirement check
  // both read this one list.
  const artifacts = (presignedFileTransfers && checkpoint?.artifacts) || [];
  const items = podMediaItems(side, artifacts, t);
  // A stop without a checkpoint counts as asked, so its card can already list what the policy
  // wants. Only the status `NOT_REQUIRED` empties the list.
  const isAsked = checkpoint?.status !== ProofOfDeliveryCheckpointStatus.NOT_REQUIRED;
  const requirements = isAsked ? podRequirementStatuses(policy, side, checkpoint, artifacts, t) : [];
  // Stays undefined until something was submitted, and the line is then left out.
  const captured = submittedAt && t("summary.captured", { time: formatTimestamp(submittedAt) });
  // Needs the permission, a checkpoint to name in the request, and a status that can still be
  // waived.
  const canWaive = onWaive && checkpoint && isWaivableCheckpointStatus(checkpoint.status);
  // The text for an empty card appears only if there are neither pictures nor requirements; open
  // requirements already say that something is missing. The index a tile reports counts within the
  // same `items` that go into the context, so the lightbox opens at the tile that was clicked.
  return (
    <li className="flex min-w-0 flex-col gap-2 rounded-lg border p-3">
      <div>
        <h5 className="font-semibold">{title}</h5>
        {[address, captured].filter(Boolean).map((text) => (
          <p key={text} className="truncate text-trovela-grey text-xs" title={text}>
            {text}
          </p>
        ))}
      </div>
      <MediaTiles
        items={items}
        onPreviewError={onPreviewError}
        onOpen={(index) => onOpen({ title, items, address, captured }, index)}
      />
      {items.length === 0 && requirements.length === 0 && <p className="text-trovela-grey">{card.emptyText}</p>}
      {requirements.length > 0 && (
        <ul className="flex flex-col gap-1">
          {requirements.map(({ key, label, satisfied }) => {
            // The capital letter is needed for JSX to treat the variable as a component. Screen
            // readers skip the icon, so the hidden text after the label tells them the same.
            const Icon = satisfied ? Check : Circle;
            return (
              <li key={key} className="flex items-center gap-2 text-xs">
                <Icon
                  aria-hidden="true"
                  className={satisfied ? "size-3.5 shrink-0 text-green-text" : "size-3.5 shrink-0 text-trovela-grey"}
                />
                <span>
                  {label}
                  <span className="sr-only">: {tReview(satisfied ? "there" : "open")}</span>
                </span>
              </li>
            );
          })}
        </ul>
      )}
      <WaiverRows card={card} formatTimestamp={formatTimestamp} />
      {canWaive && (
        <Button
          variant="outline"
          size="chat"
          className="self-start"
          aria-label={`${t("waiver.title")}: ${title}`}
          onClick={() =>
            onWaive({
              checkpoint: checkpoint.kind,
              waypointId: checkpoint.waypointId,
              waypointIndex: checkpoint.waypointIndex,
              title,
            })
          }
        >
          {t("waiver.title")}
        </Button>
      )}
    </li>
  );
}

type MediaTilesProps = {
  items: readonly PodMediaItem[];
  /**
   * Passes the place of the tile within `items`, which must therefore keep the order the lightbox
   * gets.
   */
  onOpen: (index: number) => void;
  onPreviewError: (() => void) | undefined;
};

function MediaTiles({ items, onOpen, onPreviewError }: MediaTilesProps) {
  // Avoids an empty list element, which would still take up a gap in the card.
  if (items.length === 0) return null;
  return (
    <ul className="flex flex-wrap gap-2">
      {items.map((item, index) => (
        <li key={item.artifactId}>
          <button
            type="button"
            aria-label={item.alt}
            title={item.caption}
            onClick={() => onOpen(index)}
            className="block size-20 overflow-hidden rounded-md border bg-trovela-surface outline-none hover:border-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue"
          >
            <ProofOfDeliveryArtifactPreview
              artifact={item}
              size="tile"
              fallbackLabel={item.caption}
              onPreviewError={onPreviewError}
            />
          </button>
        </li>
      ))}
    </ul>
  );
}

/** Who let a stop pass without proof, and why. */
function WaiverRows({ card, formatTimestamp }: Pick<StopProofProps, "card" | "formatTimestamp">) {
  const t = useTranslations("orderSheet");
  // The empty object lets a card without a checkpoint pass through to the check below.
  const { waiver, status } = card.checkpoint ?? {};
  // Both are needed: waiver details on a stop with any other status are not shown.
  if (!waiver || status !== ProofOfDeliveryCheckpointStatus.WAIVED) return null;
  const actorKey = waiverActorKey(waiver.actor);
  const reasonKey = waiverReasonKey(waiver.reason);
  // An actor without a known key is left out, and the time stands alone.
  const by = joinFacts([actorKey && t(actorKey), formatTimestamp(waiver.waivedAt)]);
  // Rows without a value are skipped below. A note of nothing but spaces is trimmed to nothing and
  // so gets no row.
  const rows = [
    { label: t("proofOfDelivery.waiver.waivedBy"), value: by },
    { label: t("proofOfDelivery.waiver.reason"), value: reasonKey && t(reasonKey) },
    { label: t("proofOfDelivery.waiver.note"), value: waiver.note.trim() },
  ];
  // `contents` takes the wrapping `div` out of the layout, so each label and value land directly
  // in the two grid columns and line up across the rows.
  return (
    <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-3 gap-y-1 text-xs">
      {rows.map(
        ({ label, value }) =>
          value && (
            <div key={label} className="contents">
              <dt className="text-trovela-grey">{label}</dt>
              <dd className="break-words">{value}</dd>
            </div>
          ),
      )}
    </dl>
  );
}
