import type { PodPolicy } from "./policy";

/** The policy of an order whose paper delivery notes come back signed. */
export const requireSignedDeliveryNote = (policy: PodPolicy): PodPolicy => ({
  ...policy,
  disabled: false,
  ...(policy.disabled && {
    pickupMinPhotoCount: Math.max(1, policy.pickupMinPhotoCount),
    dropoffMinPhotoCount: Math.max(1, policy.dropoffMinPhotoCount),
  }),
  dropoffSignedDeliveryNoteRequired: true,
  dropoffLeftAtDoorAllowed: false,
});

/** What applies to an order: with delivery notes attached, they come back signed whatever the policy says. */
export const enforceSignedDeliveryNote = (policy: PodPolicy, hasDeliveryNotes: boolean): PodPolicy =>
  hasDeliveryNotes && (policy.disabled || !policy.dropoffSignedDeliveryNoteRequired)
    ? requireSignedDeliveryNote(policy)
    : policy;

/** An edit made while delivery notes are attached. What they decide stays as it was, for when they are taken away. */
export const restoreSignedDeliveryNoteChoice = (edited: PodPolicy, earlier: PodPolicy): PodPolicy => ({
  ...edited,
  disabled: earlier.disabled,
  dropoffSignedDeliveryNoteRequired: earlier.dropoffSignedDeliveryNoteRequired,
  dropoffLeftAtDoorAllowed: earlier.dropoffLeftAtDoorAllowed,
});
