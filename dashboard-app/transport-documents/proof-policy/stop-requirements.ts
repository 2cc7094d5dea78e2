import type { PodPolicy } from "./policy";

/** What a driver records at one stop. */
export type PodStopRequirements = {
  minimumPhotos: number;
  /** At a pickup, the name of whoever hands over the goods. */
  recipientName: boolean;
  signature: boolean;
  signedDeliveryNote: boolean;
  barcode: boolean;
  cargoDescription: boolean;
  ageVerification: boolean;
  leftAtDoorPermitted: boolean;
  /** Permitted, and chosen at the stop. */
  leftAtDoor: boolean;
};

export const NO_POD_REQUIREMENTS: Readonly<PodStopRequirements> = Object.freeze({
  minimumPhotos: 0,
  recipientName: false,
  signature: false,
  signedDeliveryNote: false,
  barcode: false,
  cargoDescription: false,
  ageVerification: false,
  leftAtDoorPermitted: false,
  leftAtDoor: false,
});

/** What a policy means for one stop. Every stop that is no pickup counts as a delivery. */
export function podStopRequirements(
  policy: PodPolicy | null | undefined,
  checkpoint: "pickup" | "dropoff",
  isProofRequired: boolean,
  isLeftAtDoor: boolean,
): PodStopRequirements {
  if (!isProofRequired || !policy) return { ...NO_POD_REQUIREMENTS };
  if (checkpoint === "pickup") {
    return {
      ...NO_POD_REQUIREMENTS,
      minimumPhotos: policy.pickupMinPhotoCount,
      recipientName: policy.pickupSenderNameRequired,
      signature: policy.pickupSignatureRequired,
      barcode: policy.pickupBarcodeRequired,
      cargoDescription: policy.pickupCargoDescriptionRequired,
    };
  }
  const leftAtDoorPermitted = policy.dropoffLeftAtDoorAllowed && !policy.dropoffSignedDeliveryNoteRequired;
  const leftAtDoor = leftAtDoorPermitted && isLeftAtDoor;
  return {
    // A photo shows where the goods were left.
    minimumPhotos: leftAtDoor ? Math.max(1, policy.dropoffMinPhotoCount) : policy.dropoffMinPhotoCount,
    recipientName: policy.dropoffRecipientNameRequired && !leftAtDoor,
    signature: policy.dropoffSignatureRequired && !leftAtDoor,
    signedDeliveryNote: policy.dropoffSignedDeliveryNoteRequired,
    barcode: policy.dropoffBarcodeRequired,
    cargoDescription: false,
    ageVerification: policy.dropoffAgeVerificationRequired,
    leftAtDoorPermitted,
    leftAtDoor,
  };
}
