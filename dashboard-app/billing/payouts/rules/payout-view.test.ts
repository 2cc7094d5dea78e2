/*
 * Checks how provider answers become payout views: the status shown, the fallbacks in the details
 * and the answers refused. The messages are built from partial fields, so whatever a case leaves
 * out has its protobuf default.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { GetPayoutDetailsResponseSchema, PayoutSchema } from "#sdk/gen/payments/v1/payout_pb";
import { toPayoutDetailView, toPayoutView } from "./payout-view";

// The second and third case share the status "failed"; only the failure code tells them apart, and
// it must win.
it.each([
  [{ status: "paid" }, "paid"],
  [{ status: "failed" }, "failed"],
  [{ status: "failed", failureCode: "bank_returned" }, "returned"],
  [{ status: "on_hold" }, "unknown"],
])("shows %j as %s", (payout, status) => {
  expect(toPayoutView(create(PayoutSchema, payout)).status).toBe(status);
});

const payout = { payoutId: "po-1", currency: "eur", amountCents: 5_000n, method: "wire" };

// The destination has a holder and a country but no last4, and that alone makes it null in the
// view.
it("reads the details of a payout without bank account", () => {
  const answer = create(GetPayoutDetailsResponseSchema, {
    payout,
    destination: { accountHolderName: "Rheinland Transporte GmbH", country: "DE" },
    events: [{ kind: "recorded" }, { kind: "audited" }],
  });
  expect(toPayoutDetailView(answer, "po-1")).toMatchObject({
    currency: "EUR",
    method: "unknown",
    destination: null,
    events: [
      { kind: "recorded", recordedAt: null },
      { kind: "unknown", recordedAt: null },
    ],
  });
});

// The cases follow the order of the checks. The last one leaves the fee at zero, passes the fee
// check and fails only in toPayoutView, as 2 to the power of 60 exceeds the safe integers.
it.each([
  [{}, "Missing payout details"],
  [{ payout: { ...payout, payoutId: "po-2" } }, "Payout identity mismatch"],
  [{ payout, netApplicationFeeCents: -1n }, "Invalid payout fee"],
  [{ payout: { ...payout, amountCents: 2n ** 60n } }, "Payout amount exceeds display precision"],
])("refuses %o", (answer, message) => {
  expect(() => toPayoutDetailView(create(GetPayoutDetailsResponseSchema, answer), "po-1")).toThrow(message);
});
