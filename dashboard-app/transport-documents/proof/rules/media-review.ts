/*
 * Turns the proof record of an order into what a reviewer sees: a card for each stop, the media of
 * a side with their captions, and a list of what the policy asks for. The functions are pure and
 * take the translator as an argument, so the texts come out finished. Side decides which policy
 * fields and wordings apply. A card carries its side and checkpoint, which are what the
 * requirement list needs next to policy and artifacts.
 */
import type { Timestamp } from "@bufbuild/protobuf/wkt";
import {
  type ProofOfDeliveryArtifact,
  ProofOfDeliveryArtifactKind,
  ProofOfDeliveryCheckpointKind,
  type ProofOfDeliveryCheckpointRecord,
  type ProofOfDeliveryRecord,
  type ProofOfDeliverySummary,
} from "#sdk/gen/orders/v1/order_pb";
import type { ProofOfDeliveryPolicy } from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { useTranslations } from "#ui/environment";

const { PHOTO, SIGNATURE, DOCUMENT, SIGNED_DELIVERY_NOTE } = ProofOfDeliveryArtifactKind;

export type PodSide = "pickup" | "dropoff";

/** The texts of `orderSheet.proofOfDelivery`. */
type Translate = ReturnType<typeof useTranslations<"orderSheet.proofOfDelivery">>;

export type PodRequirementStatus = {
  key:
    | "photos"
    | "barcode"
    | "cargoDescription"
    | "senderName"
    | "recipientName"
    | "signature"
    | "leftAtDoor"
    | "ageVerification"
    | "signedDeliveryNote";
  label: string;
  satisfied: boolean;
};

/** What the policy asks of one side, and whether it is there. */
export function podRequirementStatuses(
  policy: ProofOfDeliveryPolicy | undefined,
  side: PodSide,
  checkpoint: ProofOfDeliveryCheckpointRecord | undefined,
  artifacts: readonly ProofOfDeliveryArtifact[],
  t: Translate,
): PodRequirementStatus[] {
  // Without a policy nothing is asked, so the list is empty instead of full of unmet rows.
  if (!policy) return [];
  // Photos count even before they have an address, unlike the signature and the delivery note,
  // which `hasFile` accepts only with one.
  const photoCount = artifacts.filter(({ kind }) => kind === PHOTO).length;
  const hasFile = (wanted: ProofOfDeliveryArtifactKind) =>
    artifacts.some(({ kind, downloadUrl }) => kind === wanted && downloadUrl !== "");
  // Either a single barcode or at least one recorded package will do.
  const hasBarcode = Boolean(checkpoint && (checkpoint.barcodeValue || checkpoint.packageEvidence.length > 0));
  // Gives a list of one row or none, so the callers can spread it and a requirement that is not
  // asked leaves no gap.
  const row = (isAsked: boolean, key: PodRequirementStatus["key"], label: string, satisfied: boolean) =>
    isAsked ? [{ key, label, satisfied }] : [];
  // A minimum of zero means that photos are not asked for.
  const photos = (count: number) => row(count > 0, "photos", t("requirement.photos", { count }), photoCount >= count);
  const signature = (isAsked: boolean) => row(isAsked, "signature", t("requirement.signature"), hasFile(SIGNATURE));
  const barcode = (isAsked: boolean) => row(isAsked, "barcode", t("requirement.barcode"), hasBarcode);
  // One field holds the name for both sides: it answers for the sender at a pickup and for the
  // recipient at a dropoff.
  const name = Boolean(checkpoint?.recipientName);

  if (side === "pickup") {
    const isDescribed = Boolean(checkpoint?.cargoDescription);
    return [
      ...photos(policy.pickupMinPhotoCount),
      ...barcode(policy.pickupBarcodeRequired),
      ...row(policy.pickupCargoDescriptionRequired, "cargoDescription", t("requirement.cargoDescription"), isDescribed),
      ...row(policy.pickupSenderNameRequired, "senderName", t("requirement.senderName"), name),
      ...signature(policy.pickupSignatureRequired),
    ];
  }
  // The policy only allows leaving goods at the door. The row therefore appears wherever that is
  // allowed, and stays unsatisfied when the goods were handed over.
  const isLeft = Boolean(checkpoint?.leftAtDoor);
  const isOldEnough = Boolean(checkpoint?.ageVerification?.verified);
  const hasNote = hasFile(SIGNED_DELIVERY_NOTE);
  return [
    ...photos(policy.dropoffMinPhotoCount),
    ...row(policy.dropoffRecipientNameRequired, "recipientName", t("requirement.recipientName"), name),
    ...signature(policy.dropoffSignatureRequired),
    ...row(policy.dropoffLeftAtDoorAllowed, "leftAtDoor", t("requirement.leftAtDoorAllowed"), isLeft),
    ...barcode(policy.dropoffBarcodeRequired),
    ...row(policy.dropoffAgeVerificationRequired, "ageVerification", t("requirement.ageVerification"), isOldEnough),
    ...row(
      policy.dropoffSignedDeliveryNoteRequired,
      "signedDeliveryNote",
      t("requirement.signedDeliveryNote"),
      hasNote,
    ),
  ];
}

/** A picture or document as it is looked at. */
export type PodMediaItem = Pick<ProofOfDeliveryArtifact, "artifactId" | "downloadUrl" | "kind" | "contentType"> & {
  capturedAt: Timestamp | undefined;
  caption: string;
  alt: string;
};

/** What can be looked at, photos first. What has no address yet is left out. */
export function podMediaItems(
  side: PodSide,
  artifacts: readonly ProofOfDeliveryArtifact[],
  t: Translate,
): PodMediaItem[] {
  // Filtering comes before numbering, so captions count what is shown and have no gaps. `toSorted`
  // works on a copy, and the caller's list keeps its order.
  const there = artifacts
    .filter(({ downloadUrl }) => downloadUrl !== "")
    .toSorted((one, other) => one.displayOrder - other.displayOrder);
  const of = (kind: ProofOfDeliveryArtifactKind) => there.filter((artifact) => artifact.kind === kind);
  // The alternative text is the caption unless the caller has a better one.
  const item = (artifact: ProofOfDeliveryArtifact, caption: string, alt = caption): PodMediaItem => {
    const { artifactId, downloadUrl, kind, contentType, capturedAt } = artifact;
    return { artifactId, downloadUrl, kind, contentType, capturedAt, caption, alt };
  };
  // The order of these groups is the order on screen, and each kind starts counting at 1. Of the
  // signatures, the one with the lowest display order is shown.
  return [
    ...of(PHOTO).map((photo, position) =>
      item(
        photo,
        t("media.photoLabel", { index: position + 1 }),
        t(side === "pickup" ? "pickup.photoAlt" : "dropoff.photoAlt", { order: position + 1 }),
      ),
    ),
    ...of(SIGNATURE)
      .slice(0, 1)
      .map((signature) => item(signature, t("media.signatureLabel"))),
    ...of(SIGNED_DELIVERY_NOTE).map((note, position) =>
      item(
        note,
        t("media.signedDeliveryNoteLabel", { index: position + 1 }),
        t("media.signedDeliveryNoteAlt", { index: position + 1 }),
      ),
    ),
    ...of(DOCUMENT).map((document, position) =>
      item(
        document,
        t("media.documentLabel", { index: position + 1 }),
        document.fileName || t("media.documentFallbackName"),
      ),
    ),
  ];
}

/** One stop of the review. */
export type PodReviewCard = {
  /**
   * The waypoint id where there is one, otherwise made from the waypoint index.
   */
  key: string;
  side: PodSide;
  title: string;
  /** What it says when there is nothing to see. */
  emptyText: string;
  /**
   * Counts from 0; -1 stands for a delivery whose place in the route is not known.
   */
  waypointIndex: number;
  submittedAt: Timestamp | undefined;
  checkpoint: ProofOfDeliveryCheckpointRecord | undefined;
};

/** The stops of an order for which proof is kept, in the order of the route. */
export function podReviewCards(
  detail: ProofOfDeliveryRecord | undefined,
  summary: ProofOfDeliverySummary | undefined,
  t: Translate,
): PodReviewCard[] {
  const { PICKUP, DROPOFF } = ProofOfDeliveryCheckpointKind;
  const checkpoints = (detail?.checkpoints ?? []).toSorted((one, other) => one.waypointIndex - other.waypointIndex);
  // Without a list of checkpoints there are still two cards, one for each end of the order. The
  // summary supplies the time of submission when the detail has none.
  if (checkpoints.length === 0) {
    const { pickup, dropoff } = detail ?? {};
    return [
      {
        key: "pickup",
        side: "pickup",
        title: t("pickup.title"),
        emptyText: t("pickup.notRequired"),
        waypointIndex: 0,
        submittedAt: pickup?.submittedAt ?? summary?.pickupSubmittedAt,
        checkpoint: pickup,
      },
      {
        key: "dropoff",
        side: "dropoff",
        title: t("dropoff.title"),
        emptyText: t("dropoff.notRequired"),
        waypointIndex: dropoff?.waypointIndex ?? -1,
        submittedAt: dropoff?.submittedAt ?? summary?.dropoffSubmittedAt,
        checkpoint: dropoff,
      },
    ];
  }
  // The checkpoints are sorted by now, so this is the dropoff furthest along the route. It is
  // compared by identity below.
  const last = checkpoints.findLast(({ kind }) => kind === DROPOFF);
  return checkpoints.map((checkpoint) => {
    const { kind, waypointIndex, waypointId, submittedAt } = checkpoint;
    const side = kind === PICKUP ? "pickup" : "dropoff";
    // A pickup has to be at index 0 to be titled as the pickup of the order; if the earliest one
    // is at index 1, it is called loading stop 2.
    const isFirstPickup = kind === PICKUP && waypointIndex === 0;
    // For two pickups followed by two dropoffs, only the first and the last card get the titles of
    // the order's ends; those between are named by their number, which is the index plus 1.
    const end = isFirstPickup ? "pickup" : checkpoint === last ? "dropoff" : undefined;
    const stopTitle = kind === PICKUP ? "stop.loadingTitle" : "stop.title";
    return {
      key: waypointId || `wp-${waypointIndex}`,
      side,
      title: end ? t(`${end}.title`) : t(stopTitle, { number: waypointIndex + 1 }),
      emptyText: t(`${end ?? "stop"}.notRequired`),
      waypointIndex,
      submittedAt,
      checkpoint,
    };
  });
}

/**
 * Width by height of an upright page, in millimetres.
 */
const A4_RATIO = 210 / 297;
/**
 * A factor in both directions: ratios from about 0.62 to 0.81 count as a page.
 */
const A4_TOLERANCE = 1.14;

/** Scanned pages fill their tile; photos are shown whole. */
export function podMediaFit(width: number, height: number): "cover" | "contain" {
  // Written as a negation so that NaN is caught along with zero, before anything is divided.
  if (!(width > 0 && height > 0)) return "contain";
  // 1 means exactly A4. A scan of 1240 by 1754 gives about 1.0 and is covered; 1600 by 1200 gives
  // about 1.89 and is contained, as is a page lying on its side, at about 2.
  const deviation = width / height / A4_RATIO;
  return deviation <= A4_TOLERANCE && deviation >= 1 / A4_TOLERANCE ? "cover" : "contain";
}
