import type { ProofOfDeliveryPolicy as PolicyMessage } from "#sdk/gen/vehicles/v1/vehicles_pb";

/** What drivers record at the pickup and at every later stop before it counts as done. */
export type PodPolicy = Omit<Required<PolicyMessage>, "$typeName" | "$unknown">;

/** One photo and a signature at either end. */
export const defaultPodPolicy = (): PodPolicy => ({
  pickupMinPhotoCount: 1,
  pickupBarcodeRequired: false,
  pickupCargoDescriptionRequired: false,
  pickupSignatureRequired: true,
  pickupSenderNameRequired: false,
  dropoffMinPhotoCount: 1,
  dropoffRecipientNameRequired: false,
  dropoffSignatureRequired: true,
  dropoffLeftAtDoorAllowed: false,
  dropoffBarcodeRequired: false,
  dropoffAgeVerificationRequired: false,
  dropoffSignedDeliveryNoteRequired: false,
  disabled: false,
  arrivalLocationCheckDisabled: true,
});

/** A policy as the platform sends it, with every field there. */
export function podPolicyFromMessage(message: PolicyMessage): PodPolicy {
  const { $typeName: _, $unknown: __, ...policy } = message;
  return { ...policy, arrivalLocationCheckDisabled: policy.arrivalLocationCheckDisabled ?? true };
}

export type PodRequirementKey =
  | "photo"
  | "signature"
  | "signedDeliveryNote"
  | "barcode"
  | "cargoDescription"
  | "senderName"
  | "recipientName"
  | "leftAtDoor"
  | "ageVerification";

type ReadPolicy = Omit<PodPolicy, "arrivalLocationCheckDisabled"> & { arrivalLocationCheckDisabled?: boolean };

/** What a policy asks for or allows, each thing once. */
export function podRequirementKeys(policy: ReadPolicy): PodRequirementKey[] {
  if (policy.disabled) return [];
  const asked: Record<PodRequirementKey, boolean> = {
    photo: policy.pickupMinPhotoCount > 0 || policy.dropoffMinPhotoCount > 0,
    signature: policy.pickupSignatureRequired || policy.dropoffSignatureRequired,
    signedDeliveryNote: policy.dropoffSignedDeliveryNoteRequired,
    barcode: policy.pickupBarcodeRequired || policy.dropoffBarcodeRequired,
    cargoDescription: policy.pickupCargoDescriptionRequired,
    senderName: policy.pickupSenderNameRequired,
    recipientName: policy.dropoffRecipientNameRequired,
    leftAtDoor: policy.dropoffLeftAtDoorAllowed,
    ageVerification: policy.dropoffAgeVerificationRequired,
  };
  return (Object.keys(asked) as PodRequirementKey[]).filter((key) => asked[key]);
}

/** Whether a policy says anything at all. For lists that mark who has rules of his own. @public */
export const podPolicyHasAnySetting = (policy: Partial<PodPolicy>): boolean => Object.values(policy).some(Boolean);

/** Fields that only fleets with the module `proof_requirements` use. */
const PAID_POD_REQUIREMENT_KEYS = [
  "pickupBarcodeRequired",
  "pickupCargoDescriptionRequired",
  "dropoffBarcodeRequired",
  "dropoffAgeVerificationRequired",
] as const satisfies readonly (keyof PodPolicy)[];

export const isPaidPodRequirementKey = (field: string): boolean =>
  (PAID_POD_REQUIREMENT_KEYS as readonly string[]).includes(field);

export const withoutPaidPodRequirements = (policy: PodPolicy): PodPolicy => ({
  ...policy,
  ...Object.fromEntries(PAID_POD_REQUIREMENT_KEYS.map((field) => [field, false])),
});

/** The number of photos that somebody typed. */
export const parsePhotoCountInput = (text: string): number => Math.max(0, Number.parseInt(text, 10) || 0);
