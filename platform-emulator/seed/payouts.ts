import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { GetPayoutDetailsResponseSchema } from "#sdk/gen/payments/v1/payout_pb";
import { dayAt } from "./days";
import type { SeedWorld } from "./order-builder";

const WEEKS = 31;

/** The steps of a payout, with the days that each takes after the first. */
const STEPS = {
  pending: [["recorded", 0]],
  in_transit: [
    ["recorded", 0],
    ["prepared", 0],
    ["exported", 1],
  ],
  paid: [
    ["recorded", 0],
    ["prepared", 0],
    ["exported", 1],
    ["paid_confirmed", 2],
  ],
  failed: [
    ["recorded", 0],
    ["prepared", 0],
    ["exported", 1],
    ["rejected_confirmed", 2],
  ],
  returned: [
    ["recorded", 0],
    ["exported", 1],
    ["paid_confirmed", 2],
    ["returned_confirmed", 4],
  ],
} as const;

/** By how many weeks ago it was; all others have arrived. */
const UNUSUAL: Partial<Record<number, keyof typeof STEPS>> = {
  0: "pending",
  1: "in_transit",
  6: "returned",
  14: "failed",
};

/** Once a week, Rheinland Transporte is paid what it earned on the marketplace. */
export function seedPayouts({ store, now }: SeedWorld): void {
  for (let week = 0; week < WEEKS; week++) {
    const state = UNUSUAL[week] ?? "paid";
    const daysAgo = 1 + week * 7;
    const at = (day: number) => dayAt(now, day - daysAgo, 7, 30);
    const payoutId = `PO-${String(2_417 - week)}`;
    const isInstant = week % 9 === 4;
    const details = create(GetPayoutDetailsResponseSchema, {
      payout: {
        payoutId,
        amountCents: BigInt(184_350 + ((week * 73_211) % 412_000)),
        currency: "eur",
        created: BigInt(Math.floor(at(0).getTime() / 1000)),
        status: state === "returned" ? "failed" : state,
        failureCode: state === "returned" ? "bank_returned" : "",
        method: isInstant ? "instant" : "standard",
      },
      netApplicationFeeCents: isInstant ? 150n : 0n,
      destination: { accountHolderName: "Rheinland Transporte GmbH", country: "DE", last4: "4821" },
      remittance: `Trovela ${payoutId}`,
      historyIncomplete: week > 26,
      events: STEPS[state].map(([kind, day]) => ({ kind, recordedAt: timestampFromDate(at(day)) })),
    });
    store.payouts.put(payoutId, details, "org-rheinland");
  }
}
