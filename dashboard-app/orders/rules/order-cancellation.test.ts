/*
 * Checks how a cancellation is explained, what it costs and until when it is free. The first two
 * tests feed records to orderCancellationPresentation and compare the text keys. The others build
 * quotes or errors and pass them to the fee helpers.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import {
  CancellationFeeOutcome,
  CancellationParty,
  CancellationQuoteSchema,
  OrderCancellationKind,
  PickupReadinessSignal,
} from "#sdk/gen/orders/v1/order_pb";
import { cancellationFeeNotice, freeCancellationUntilLabel, isCancellationFeeChangedError } from "./cancellation-fee";
import { type CancellationRecord, orderCancellationPresentation } from "./order-cancellation";

// Codes, free text and numbers must lead to the same keys. In the fourth row the named dispatcher
// gives "fleet", although the reason alone would give "customer". In the fifth nobody is named, so
// the no-show itself points to the driver.
it.each<[CancellationRecord, string, string]>([
  [{ reasonCode: "CANCELLATION_REASON_No-Drivers-Found" }, "no_driver_found", "system"],
  [{ reasonCode: " ", reason: "Card declined" }, "payment_failed", "system"],
  [{ reason: "Driver was unassigned" }, "no_driver_found", "system"],
  [{ reason: "Customer called", cancelledBy: "dispatcher" }, "sender_requested", "fleet"],
  [{ reasonCode: OrderCancellationKind.CUSTOMER_NO_SHOW }, "customer_no_show", "driver"],
  [{ cancelledBy: CancellationParty.ADMIN, reason: "?" }, "other", "system"],
])("explains %j by %s, %s", (record, reason, party) => {
  expect(orderCancellationPresentation({ ...record, status: "cancelled", viewer: "fleet-dispatcher" })).toMatchObject({
    reasonLabelKey: `cancellation.dispatcher.reason.${reason}`,
    partyLabelKey: `cancellation.dispatcher.party.${party}`,
    hasSpecificLifecycleCopy: reason !== "other",
  });
});

it("keeps the words of whoever cancelled", () => {
  // The text contains "driver" and would match a pattern, but the kind already maps to "other", so
  // the text is not searched and comes back trimmed.
  const record = { reasonCode: OrderCancellationKind.USER_CANCELLED, reason: " driver too late " };
  expect(orderCancellationPresentation({ ...record, status: "cancelled", viewer: "customer" })).toMatchObject({
    reasonLabelKey: "cancellation.customer.reason.other",
    rawReasonFallback: "driver too late",
  });
});

const { CHARGED, WAIVED, FREE } = CancellationFeeOutcome;
const { DRIVER_AT_PICKUP, NOT_COVERED, DRIVER_UNREACHABLE } = PickupReadinessSignal;

// A charged quote of 0 cents yields neither a text nor a fee. Keys that start with "fee" are the
// ones expected to carry the 500 cents.
it.each<[string | undefined, MessageInitShape<typeof CancellationQuoteSchema>]>([
  ["feeAtPickupBody", { outcome: CHARGED, reason: DRIVER_AT_PICKUP, fee: { amountCents: 500n } }],
  ["feePickupSoonBody", { outcome: CHARGED, reason: NOT_COVERED, fee: { amountCents: 500n } }],
  [undefined, { outcome: CHARGED, reason: DRIVER_AT_PICKUP, fee: { amountCents: 0n } }],
  ["waivedLateBody", { outcome: WAIVED, reason: NOT_COVERED }],
  ["waivedUnreachableBody", { outcome: WAIVED, reason: DRIVER_UNREACHABLE }],
  [undefined, { outcome: FREE }],
])("tells what cancelling costs by %s", (bodyKey, quote) => {
  const notice = cancellationFeeNotice(create(CancellationQuoteSchema, quote));
  expect(notice.bodyKey).toBe(bodyKey);
  expect(notice.fee?.amountCents).toBe(bodyKey?.startsWith("fee") ? 500n : undefined);
});

it("says until when cancelling is free", () => {
  // Now is fixed at 20:00 UTC, and the labels are two hours ahead of UTC. So 19:59 is over, 21:30
  // shows as 23:30 the same day, and 22:30 falls on the next day and needs its date.
  const label = (until: string) => {
    const freeUntil = timestampFromDate(new Date(until));
    const quote = create(CancellationQuoteSchema, { outcome: FREE, freeUntil });
    return freeCancellationUntilLabel(quote, "de", new Date("2026-05-04T20:00Z"));
  };
  expect(["2026-05-04T19:59Z", "2026-05-04T21:30Z", "2026-05-04T22:30Z"].map(label)).toEqual([
    undefined,
    "23:30",
    "05.05., 00:30",
  ]);
});

it("notices that the fee has changed", () => {
  // Code.Aborted is enough even with an empty message, while FailedPrecondition also depends on
  // the wording.
  const errors = [
    new ConnectError("", Code.Aborted),
    new ConnectError("cancellation fee changed to 5 EUR", Code.FailedPrecondition),
    new ConnectError("the cancellation fee changed", Code.FailedPrecondition),
  ];
  expect(errors.map(isCancellationFeeChangedError)).toEqual([true, true, false]);
});
