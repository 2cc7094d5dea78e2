/*
 * Checks releaseFeeView with a table: each row builds a ReleaseConsequence from a few fields,
 * renders it in en-GB at one fixed moment and compares the view. The comparison is toMatchObject,
 * so a row only speaks for the properties that it lists.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { expect, it } from "vitest";
import { CancellationFeeOutcome, CancellationFeeReason, ReleaseConsequenceSchema } from "#sdk/gen/orders/v1/order_pb";
import { releaseFeeView } from "./release-fee";

const { FREE, CHARGED, WARNING, WAIVED } = CancellationFeeOutcome;
/**
 * The expected texts show 10:00Z as 11:00, so the display zone is an hour ahead of UTC on these
 * days.
 */
const now = new Date("2026-03-02T09:00Z");
const at = (time: string) => timestampFromDate(new Date(time));
const euros = (amountCents: bigint) => ({ amountCents, currency: "EUR" });

// In the last row 1_250 basis points of 24_800 cents give the 3_100 cents of the fee; minimumFee
// is left out and therefore reads €0.00.
it.each<[string, MessageInitShape<typeof ReleaseConsequenceSchema>, object]>([
  ["nothing that concerns the order", { outcome: WAIVED, reason: CancellationFeeReason.NOT_COVERED }, { kind: "none" }],
  ["a warning without a price", { outcome: WARNING, nextTimeFee: euros(0n) }, { kind: "warning" }],
  [
    "free until the fee begins",
    { outcome: FREE, freeUntil: at("2026-03-02T10:00Z"), feeFrom: at("2026-03-02T10:00Z") },
    { kind: "free", freeUntil: "11:00", feeFrom: "11:00", feeWhenFreeEnds: true },
  ],
  [
    "free until tomorrow",
    { outcome: FREE, freeUntil: at("2026-03-03T10:00Z") },
    { kind: "free", freeUntil: "Tue 3 Mar, 11:00", feeWhenFreeEnds: false },
  ],
  [
    "a fee",
    { outcome: CHARGED, fee: euros(3_100n), feeBps: 1_250, feeBasis: euros(24_800n), maximumFee: euros(10_000n) },
    { kind: "fee", fee: "€31.00", share: "12.5%", basis: "€248.00", minimum: "€0.00", maximum: "€100.00" },
  ],
])("says what giving an order back means: %s", (_name, consequence, view) => {
  expect(releaseFeeView(create(ReleaseConsequenceSchema, consequence), "en-GB", now)).toMatchObject(view);
});
