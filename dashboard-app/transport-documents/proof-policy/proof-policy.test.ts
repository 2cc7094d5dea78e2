/*
 * Checks the plain functions behind a proof policy: what it asks for, what attached delivery notes
 * change about it, what it means at a single stop, and how typed counts and paid fields are
 * treated. The cases build on the default policy, so an expected signature or photo often comes
 * from there and not from the listed changes.
 */
import { expect, it } from "vitest";
import {
  defaultPodPolicy,
  type PodPolicy,
  parsePhotoCountInput,
  podPolicyHasAnySetting,
  podRequirementKeys,
  withoutPaidPodRequirements,
} from "./policy";
import { enforceSignedDeliveryNote, restoreSignedDeliveryNoteChoice } from "./signed-delivery-note";
import { NO_POD_REQUIREMENTS, podStopRequirements } from "./stop-requirements";

const policy = (changes: Partial<PodPolicy> = {}): PodPolicy => ({ ...defaultPodPolicy(), ...changes });
const noPhotos = { pickupMinPhotoCount: 0, dropoffMinPhotoCount: 0 };

// The keys are compared in order, which is the order of the record in `podRequirementKeys`. The
// parcel policy still asks for a signature because the default does.
it.each([
  { name: "the usual policy", changes: {}, keys: ["photo", "signature"] },
  { name: "a disabled policy", changes: { disabled: true }, keys: [] },
  {
    name: "a policy for parcels",
    changes: {
      ...noPhotos,
      dropoffLeftAtDoorAllowed: true,
      pickupBarcodeRequired: true,
      pickupSenderNameRequired: true,
    },
    keys: ["signature", "barcode", "senderName", "leftAtDoor"],
  },
])("$name asks for $keys", ({ changes, keys }) => expect(podRequirementKeys(policy(changes))).toEqual(keys));

it("has delivery notes signed while they are attached, and forgets nothing of the policy", () => {
  const stored = policy({ ...noPhotos, disabled: true, dropoffLeftAtDoorAllowed: true });
  // Proof was off, so switching it on lifts both photo counts from 0 to 1.
  const applied = enforceSignedDeliveryNote(stored, true);
  expect(applied).toMatchObject({
    disabled: false,
    pickupMinPhotoCount: 1,
    dropoffMinPhotoCount: 1,
    dropoffSignedDeliveryNoteRequired: true,
    dropoffLeftAtDoorAllowed: false,
  });
  const edited = { ...applied, dropoffBarcodeRequired: true };
  expect(restoreSignedDeliveryNoteChoice(edited, stored)).toMatchObject({
    disabled: true,
    dropoffSignedDeliveryNoteRequired: false,
    dropoffLeftAtDoorAllowed: true,
    dropoffBarcodeRequired: true,
  });
  // Here proof was already on, so a count of 0 is taken as a choice and stays.
  expect(enforceSignedDeliveryNote(policy(noPhotos), true).pickupMinPhotoCount).toBe(0);
  // `toBe` asks for the very same object: where nothing has to change, no copy is made.
  expect(enforceSignedDeliveryNote(stored, false)).toBe(stored);
  expect(enforceSignedDeliveryNote(applied, true)).toBe(applied);
});

it("says what a stop needs", () => {
  const doorstep = policy({ ...noPhotos, dropoffLeftAtDoorAllowed: true, dropoffRecipientNameRequired: true });
  // Leaving the goods at the door raises 0 photos to 1 and drops the name and the signature.
  expect(podStopRequirements(doorstep, "dropoff", true, true)).toEqual({
    ...NO_POD_REQUIREMENTS,
    minimumPhotos: 1,
    leftAtDoorPermitted: true,
    leftAtDoor: true,
  });
  // A signed note rules out the doorstep, so the signature is asked for again although the driver
  // chose the door.
  const signed = { ...doorstep, dropoffSignedDeliveryNoteRequired: true };
  expect(podStopRequirements(signed, "dropoff", true, true)).toMatchObject({ leftAtDoor: false, signature: true });
  const strict = policy({ dropoffAgeVerificationRequired: true, dropoffSignedDeliveryNoteRequired: true });
  expect(podStopRequirements(strict, "pickup", true, true)).toEqual({
    ...NO_POD_REQUIREMENTS,
    minimumPhotos: 1,
    signature: true,
  });
  expect(podStopRequirements(strict, "dropoff", false, false)).toEqual(NO_POD_REQUIREMENTS);
});

it("reads what is typed and what is paid for", () => {
  // Only the leading whole number counts; negative numbers and text without one end at 0.
  expect(["3.7", "12 photos", "-2", "many", ""].map(parsePhotoCountInput)).toEqual([3, 12, 0, 0, 0]);
  expect(withoutPaidPodRequirements(policy({ dropoffAgeVerificationRequired: true }))).toEqual(policy());
  // Even `arrivalLocationCheckDisabled` has to be false here, since a single true value counts as
  // a setting.
  const nothing = Object.fromEntries(Object.keys(policy()).map((field) => [field, false]));
  expect([policy(), nothing].map(podPolicyHasAnySetting)).toEqual([true, false]);
});
