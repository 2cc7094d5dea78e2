/*
 * Checks how loading time, waiting terms, extras, priority fees and price breakdowns become the
 * texts and cent amounts that a reader sees. Messages are built with `create`, so fields that a
 * case leaves out hold protobuf defaults such as an empty string or 0. The shared fixtures are
 * read or spread but not changed, so no test depends on another having run.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { OrderExtraSchema, WaitingTermsSchema } from "#sdk/gen/orders/v1/order_pb";
import { formatClock, formatLatenessDuration } from "./durations";
import { clampLoadingQuantity, remainingLoadingSeconds, waitingFeeNotice } from "./loading-time";
import { extraAmountCents, extraLabel, isPriorityFeeExtra, orderExtrasRows } from "./order-extras";
import { priceBreakdownRows } from "./price-breakdown";
import { currentPriorityFeeCents, parsePriorityFeeInput, priorityFeePresets, raisePriorityFee } from "./priority-fee";

const extra = (fields: MessageInitShape<typeof OrderExtraSchema>) => create(OrderExtraSchema, fields);
/**
 * `Intl` may put non-breaking spaces between number and unit, which would fail a comparison with
 * plain text.
 */
const spaces = (text: string) => text.replace(/\s/g, " ");

it("tells how long and how late in the reader's language", () => {
  expect([45, 60, 135].map((minutes) => formatLatenessDuration(minutes, "en"))).toEqual([
    "45 min",
    "1 hr",
    "2 hr 15 min",
  ]);
  expect(spaces(formatLatenessDuration(135, "de"))).toBe("2 Std. 15 Min.");
});

it("counts the booked loading time down between two answers", () => {
  const loading = { bookedMinutes: 30, elapsedSeconds: 600n, activeSince: undefined };
  const running = {
    ...loading,
    activeSince: { $typeName: "google.protobuf.Timestamp", seconds: 0n, nanos: 0 } as const,
  };
  // 30 minutes are 1800 s: 600 s were used at the last answer and about 90 s passed since (5,000
  // to 95,400 ms), which leaves 1110 s, or 18:30. Without `activeSince` those 90 s do not count.
  expect(formatClock(remainingLoadingSeconds(running, 5_000, 95_400))).toBe("18:30");
  expect(formatClock(remainingLoadingSeconds(loading, 5_000, 95_400))).toBe("20:00");
  expect([remainingLoadingSeconds(running, 0, 9e9), formatClock(-1.5), formatClock(4500)]).toEqual([
    0,
    "0:00",
    "75:00",
  ]);
});

it.each([
  ["waitingPaidCapped", { blockMinutes: 15, blockPriceCents: 500n, maxFeeCents: 4000n }, 5],
  ["waitingPaid", { blockMinutes: 15, blockPriceCents: 500n }, 5],
  ["waitingIncluded", { blockMinutes: 15 }, 10],
  ["waitingNotIncluded", undefined, 0],
  [undefined, undefined, undefined],
])("explains waiting by %s", (key, terms, freeMinutes) => {
  // `terms &&` hands missing terms on as undefined; `create` would turn them into a message full
  // of defaults, which is another case.
  const notice = waitingFeeNotice({ freeMinutes, terms: terms && create(WaitingTermsSchema, terms) }, "en");
  expect(notice?.key).toBe(key);
});

it("keeps the booked loading time within what can be booked", () => {
  const loading = { loadingMinutesPerUnit: 15, minimumQuantity: 0, maxQuantity: 250 };
  // Fractions are cut off, and 99 is the ceiling even where `maxQuantity` allows 250. A missing or
  // zero quantity becomes 1 although `minimumQuantity` is 0.
  expect([undefined, 0, 2.9, 120].map((quantity) => clampLoadingQuantity(loading, quantity))).toEqual([1, 1, 2, 99]);
  expect(clampLoadingQuantity({}, 0)).toBe(0);
});

it.each([
  ["Tail lift", { name: "Tail lift", quantity: 1 }],
  ["Pallets ×2", { name: "Pallets", quantity: 2, optionName: "Pallets" }],
  ["Loading · 30 min", { name: "Loading", quantity: 2, loadingMinutesPerUnit: 15 }],
  [
    "Loading · 30 min · Two people",
    { name: "Loading", quantity: 2, loadingMinutesPerUnit: 15, optionName: "Two people" },
  ],
  ["Waiting time", { extraId: "waiting-fee-2", name: "x" }],
  ["Hebebühne", { extraId: "lift", name: "Tail lift" }],
])("calls an extra %j", (label, fields) => {
  // Two rows are named "Tail lift"; the one with an `extraId` gets the catalog entry, whose newer
  // name must win.
  const catalogExtra = fields.name === "Tail lift" && "extraId" in fields;
  const renamed = catalogExtra ? { id: "lift", slug: "", name: "Hebebühne", options: [] } : undefined;
  expect(extraLabel(extra(fields), "Extra", renamed)).toBe(label);
});

const priorityFee = extra({ extraId: "priority-fee-3", name: "x", totalPriceCents: 500n });

it("tells the priority fee from other extras", () => {
  expect(isPriorityFeeExtra(priorityFee)).toBe(true);
  // One letter more than the known id: a plain prefix test would wrongly accept it.
  expect(isPriorityFeeExtra(extra({ extraId: "priority-feed" }))).toBe(false);
  // Without a total the unit price is multiplied, and a quantity of 0 counts as 1: 250 × 1 and 250
  // × 3.
  expect([0, 3].map((quantity) => extraAmountCents(extra({ unitPriceCents: 250n, quantity })))).toEqual([250, 750]);

  const lift = extra({ extraId: "lift", totalPriceCents: 700n });
  expect(orderExtrasRows([priorityFee, lift], { showPrices: true }).map((row) => row.amountLabel)).toEqual(["€7.00"]);
  const total = { extras: [lift], extrasTotalCents: 1200n };
  // The lines explain 700 of the 1200 cents; the remaining 500 are taken as the priority fee if
  // the caller asks for that inference.
  expect(currentPriorityFeeCents({ ...total, inferFromAggregate: true })).toBe(500);
  expect(currentPriorityFeeCents(total)).toBe(0);
});

it("suggests and checks priority fees", () => {
  expect(priorityFeePresets(10_000)).toEqual([400, 800, 1200]);
  expect(priorityFeePresets(1000)).toEqual([100, 150]);
  expect(priorityFeePresets(0, { presetBps: [1], maxFeeCents: 400n })).toEqual([300, 400]);
  // The usual 400, 800 and 1200 all exceed the limit of 120 and collapse into one preset.
  expect(priorityFeePresets(10_000, { maxFeeCents: 120 })).toEqual([120]);
  expect(["12,5", "0", "x", "501"].map((text) => parsePriorityFeeInput(text))).toEqual([
    { amountCents: 1250 },
    { error: "invalid" },
    { error: "invalid" },
    { error: "maxExceeded" },
  ]);
  // The limit applies to the sum, not to the raise: 300 + 200 = 500 is more than 400.
  expect([raisePriorityFee(300, 200), raisePriorityFee(300, 0), raisePriorityFee(300, 200, 400)]).toEqual([
    { amountCents: 500 },
    { error: "invalid" },
    { error: "maxExceeded" },
  ]);
});

/**
 * The transport line is what remains once the discount is added back and the other parts are taken
 * off: 5000 + 1000 − 500 − 790 − 1200 = 3510 cents.
 */
const quote = {
  amountCents: 5000n,
  discountCents: 1000n,
  customerFeeCents: 500n,
  cargoInsuranceCents: 790n,
  extrasTotalCents: 1200n,
};
const lines = (...amounts: bigint[]) =>
  amounts.map((totalPriceCents, n) => extra({ name: `Extra ${n}`, totalPriceCents }));

// Single lines are shown if they add up to `extrasTotalCents`: 700 + 500 = 1200 does, 600 + 500 =
// 1100 falls back to one sum.
it.each([
  ["extras in one line", quote, ["transport €35.10", "extras €12.00"]],
  [
    "extras line by line",
    { ...quote, extraLines: lines(700n, 500n) },
    ["transport €35.10", "Extra 0 €7.00", "Extra 1 €5.00"],
  ],
  [
    "lines that do not make up the extras",
    { ...quote, extraLines: lines(600n, 500n) },
    ["transport €35.10", "extras €12.00"],
  ],
])("breaks a price down: %s", (_name, amounts, first) => {
  const breakdown = priceBreakdownRows(
    { ...amounts, discountKind: "Voucher_Code" },
    { label: (key) => key, locale: "en" },
  );
  expect(breakdown?.rows.map((row) => `${row.label} ${row.value}`)).toEqual([
    ...first,
    "serviceFee €5.00",
    "cargoInsurance €7.90",
    "voucherCode −€10.00",
  ]);
  expect(breakdown?.total).toBe("€50.00");
});

it("shows no breakdown that cannot be true", () => {
  const options = { label: (key: string) => key, locale: "en" };
  expect(priceBreakdownRows({ amountCents: 1000n, extrasTotalCents: 1200n }, options)).toBeUndefined();
  // 2 ** 53 is one above the largest integer that a number holds safely, so cents could get lost
  // in the conversion.
  expect(priceBreakdownRows({ amountCents: 2n ** 53n }, options)).toBeUndefined();
});
