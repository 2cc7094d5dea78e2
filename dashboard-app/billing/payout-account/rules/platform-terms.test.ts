/*
 * Pins down which state the terms are shown in for given payout facts, and which address they lead
 * to. Each row lists only the facts that matter, since `create` fills the other fields with their
 * defaults.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import {
  GetPayoutDestinationsResponseSchema,
  PayoutDestinationSchema,
  PayoutDestinationSyncStatus as Sync,
} from "#sdk/gen/payments/v1/payout_destination_pb";
import { platformTermsState, platformTermsUrl } from "./platform-terms";

const destinations = [create(PayoutDestinationSchema, { id: "d1" })];

// Without acceptance, the terms are offered if payouts need them or a destination exists, and only
// the need makes them blocking. A blank version hides them even with a destination.
it.each([
  [{ platformTermsVersion: "2" }, { kind: "hidden" }],
  [
    { platformTermsVersion: "2", payoutsNeedPlatformTerms: true },
    { kind: "accept", version: "2", blocking: true },
  ],
  [{ platformTermsVersion: " ", destinations }, { kind: "hidden" }],
  [
    { platformTermsVersion: " 2 ", destinations },
    { kind: "accept", version: "2", blocking: false },
  ],
  [{ platformTermsAccepted: true, platformTermsSync: Sync.PENDING }, { kind: "updating" }],
  [{ platformTermsAccepted: true, platformTermsSync: Sync.NEEDS_ATTENTION }, { kind: "needs_attention" }],
  [{ platformTermsAccepted: true }, { kind: "done" }],
])("shows terms for %o", (facts, state) => {
  expect(platformTermsState(create(GetPayoutDestinationsResponseSchema, facts))).toEqual(state);
});

it("leads to the terms in German or English", () => {
  // The slash in "2026/1" must be encoded as %2F, or it would split the file name into two path
  // segments.
  expect(platformTermsUrl("de-AT", "2026/1")).toMatch(/\/legal\/platform-terms-v2026%2F1-de\.txt$/);
  expect(platformTermsUrl("fr", "3")).toMatch(/-v3-en\.txt$/);
});
