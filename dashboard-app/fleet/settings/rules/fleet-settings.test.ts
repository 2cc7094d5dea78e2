/*
 * Pins down how settings, proof policies, profiles and roles are read when values are missing, odd
 * or damaged, and how an emptied proof policy is saved.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import {
  FleetSettingsSchema,
  MarketplaceOrderVisibility,
  TrackingLinkChatMode,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { hasOwnerRole, parseFleetProfile } from "./fleet-profile";
import { DEFAULT_PROOF_OF_DELIVERY_POLICY, normalizeFleetSettings, policyToSave } from "./fleet-settings";

// `toMatchObject` compares the named fields alone, so a row lists just what it is about. In the
// first, 45 minutes isn't a permitted step and reads as 60.
it.each([
  { sent: { timeSlotMinutes: 45 }, read: { timeSlotMinutes: 60, captureWaypointLocation: true } },
  {
    sent: {},
    read: {
      trackingLinkChatMode: TrackingLinkChatMode.DISPATCH_AND_DRIVER,
      marketplaceOrderVisibility: MarketplaceOrderVisibility.DISPATCHER_ONLY,
      proofOfDeliveryPolicy: DEFAULT_PROOF_OF_DELIVERY_POLICY,
    },
  },
  {
    sent: { proofOfDeliveryPolicy: { dropoffLeftAtDoorAllowed: true } },
    read: { proofOfDeliveryPolicy: { ...DEFAULT_PROOF_OF_DELIVERY_POLICY, dropoffLeftAtDoorAllowed: true } },
  },
  {
    sent: { proofOfDeliveryPolicy: { disabled: true } },
    read: { proofOfDeliveryPolicy: { disabled: true, dropoffMinPhotoCount: 0, dropoffSignatureRequired: false } },
  },
])("reads settings $sent", ({ sent, read }) => {
  expect(normalizeFleetSettings(create(FleetSettingsSchema, sent))).toMatchObject(read);
});

it("saves proof from which everything was taken away as none", () => {
  const nothing = { pickupMinPhotoCount: 0, dropoffMinPhotoCount: 0, pickupSignatureRequired: false };
  const onlyOne = { ...DEFAULT_PROOF_OF_DELIVERY_POLICY, ...nothing };
  // The default signature at dropoff is still required here, so the policy must come back as the
  // very same object, hence `toBe`. Without that signature nothing is left, and the policy is
  // saved as disabled.
  expect(policyToSave(onlyOne)).toBe(onlyOne);
  expect(policyToSave({ ...onlyOne, dropoffSignatureRequired: false }).disabled).toBe(true);
});

// The unknown step state "lost" costs `nextSteps` alone, because that field is lenient, whereas
// the unknown size "huge" costs the whole profile. `toEqual` overlooks keys that are undefined.
it.each([
  { metadata: { fleetProfile: { usageMode: "both" } }, profile: { version: 1, usageMode: "both" } },
  { metadata: '{"fleetProfile":{"version":1}}', profile: { version: 1 } },
  { metadata: { fleetProfile: { size: "solo", nextSteps: { a: "lost" } } }, profile: { version: 1, size: "solo" } },
  { metadata: { fleetProfile: { version: 2 } }, profile: null },
  { metadata: "[]", profile: null },
  { metadata: { fleetProfile: { size: "huge" } }, profile: null },
])("reads the profile in $metadata", ({ metadata, profile }) => {
  expect(parseFleetProfile(metadata)).toEqual(profile);
});

it("knows an owner among several roles", () => {
  expect([hasOwnerRole("admin, Owner"), hasOwnerRole(["owner"]), hasOwnerRole(["owners"])]).toEqual([
    true,
    true,
    false,
  ]);
});
