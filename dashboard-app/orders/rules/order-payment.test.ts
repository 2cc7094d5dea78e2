/*
 * Checks how free payment texts and provider states become fixed keys, what an order says about
 * its money, and which lines a driver's cash or a card payment leaves on the settlement receipt.
 * The tables hold partial orders, which are built into full messages before they reach the rules.
 * The amounts of the receipt cases all come from one summary, so a change to it moves the expected
 * lines of several cases.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { OrderStatus, PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import { CashCollectionOutcome, OrderOrigin, OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import { cardBrandDisplay, orderPaymentPresentation } from "./order-payment";
import { normalizePaymentStatus, paymentMethodFromText } from "./payment-method";
import { settlementReceiptRows } from "./settlement-receipt";

type OrderInit = MessageInitShape<typeof OrderSchema>;

// The more telling name has to win: a wallet before the card in it, a brand before the word
// "card". "linked card" guards against taking "link" for a match inside a longer word.
it.each([
  ["Apple Pay (Visa)", "applePay"],
  ["Mastercard debit card", "mastercard"],
  ["stripe", "card"],
  ["Guthaben", "wallet"],
  ["link", "link"],
  ["linked card", "card"],
  ["", "other"],
])("reads %j as %s", (text, method) => {
  expect(paymentMethodFromText(text)).toBe(method);
});

it("reads payment states of every provider", () => {
  // Providers write in either case and spell "canceled" their own way, while the platform sends a
  // number of its enum. What cannot be read has to end as "unknown" and must not throw.
  const words = ["requires_payment_method", "SUCCESS", "canceled", "processing", "paid?", PaymentStatus.FAILED, null];
  expect(words.map(normalizePaymentStatus)).toEqual([
    "requiresAction",
    "succeeded",
    "cancelled",
    "pending",
    "unknown",
    "failed",
    "unknown",
  ]);
});

const { CANCELLED, COMPLETED, ACCEPTED } = OrderStatus;
const { COLLECTED_FULL, COLLECTED_PARTIAL, UNSPECIFIED } = CashCollectionOutcome;
const paid = { paymentId: "p1", status: PaymentStatus.SUCCEEDED };

// Each case gives the order's fields, then the method, the badge and the kind of refund. An
// amountCaptured of 0n means held while the order runs, but nothing to pay back once it is
// cancelled; left out, it counts as taken, which makes the refund pending.
it.each<[string, OrderInit, string, string | undefined, string]>([
  [
    "held for a running order",
    { status: ACCEPTED, paymentMethod: "stripe", payment: { ...paid, amountCaptured: 0n } },
    "card",
    "reserved",
    "none",
  ],
  ["to be paid back", { status: CANCELLED, paymentMethod: "stripe", payment: paid }, "card", "paid", "refund_pending"],
  [
    "never taken",
    { status: CANCELLED, paymentMethod: "stripe", payment: { ...paid, amountCaptured: 0n } },
    "card",
    "paid",
    "none",
  ],
  [
    "paid back",
    { status: CANCELLED, paymentMethod: "stripe", payment: { ...paid, refundStatus: "succeeded" } },
    "card",
    "paid",
    "refund_processed",
  ],
  [
    "kept as a fee",
    { status: CANCELLED, paymentMethod: "ledger", payment: { ...paid, keptFeeCents: 500n } },
    "wallet",
    "paid",
    "fee_kept",
  ],
  ["cash nobody took", { status: CANCELLED, paymentMethod: "cash" }, "cash", "cancelled", "no_charge"],
  [
    "cash that was taken",
    { status: CANCELLED, paymentMethod: "cash", cashCollection: { outcome: COLLECTED_FULL } },
    "cash",
    "paid",
    "none",
  ],
  ["on an invoice", { status: COMPLETED, paymentMethod: "invoice" }, "invoice", "open", "none"],
  [
    "the fleet's business",
    { status: COMPLETED, origin: OrderOrigin.FLEET_INTERNAL },
    "fleetInternal",
    undefined,
    "none",
  ],
  [
    "a fleet's cash order",
    { status: ACCEPTED, origin: OrderOrigin.FLEET_INTERNAL, paymentMethod: "cash" },
    "cash",
    "open",
    "none",
  ],
])("says of money %s", (_name, fields, methodKey, displayStatusKey, kind) => {
  const presentation = orderPaymentPresentation(create(OrderSchema, fields));
  expect(presentation).toMatchObject({ methodKey, refund: { kind } });
  // Compared apart from the rest, because the fleet's business expects no badge at all and its
  // presentation leaves the key out.
  expect(presentation.displayStatusKey).toBe(displayStatusKey);
});

it("names the wallet and the card in it", () => {
  const payment = { walletType: "apple_pay", paymentMethodBrand: "visa", cardLast4: "4242" };
  expect(cardBrandDisplay(create(OrderSchema, { paymentMethod: "stripe", payment }))).toMatchObject({
    methodLabelKey: "payment.method.applePay",
    cardLabelKey: "payment.method.visa",
    cardLast4: "4242",
  });
});

/**
 * The numbers must fit together: the platform fee of 1000 is the customer's 200 plus the
 * commission of 800, and 10000 less 1000 leaves 9000 net. The case that does not add up raises the
 * commission to 900, and no receipt is expected.
 */
const summary = {
  grossCents: 10_000n,
  tipCents: 0n,
  platformFeeCents: 1000n,
  customerFeeCents: 200n,
  commissionCents: 800n,
  netCents: 9000n,
};
const cash = (outcome: CashCollectionOutcome, reported?: bigint) => ({
  required: true,
  outcome,
  waypoint: { index: 2 },
  expectedAmount: { amountCents: 10_000n, currency: "eur" },
  reportedAmount: reported === undefined ? undefined : { amountCents: reported, currency: "eur" },
});
/**
 * The tip raises gross and net by the same 500, so no fee is taken from it.
 */
const tipped = { ...summary, tipCents: 500n, grossCents: 10_500n, netCents: 9500n };

// Lines that settle add up to the payout: 10000 + 500 - 200 - 800 = 9500 for cash with a tip. For
// cash collected in part the two cash lines only inform, and the sum starts from the fare: 9800 -
// 800 = 9000.
it.each<[string, OrderInit, string[]]>([
  ["a card payment", { settlement: { summary } }, ["fare 9800", "commission -800", "netPayout 9000"]],
  [
    "cash collected in full",
    { settlement: { summary }, cashCollection: cash(COLLECTED_FULL) },
    ["cashCollected 10000", "customerServiceFee -200", "commission -800", "netPayout 9000"],
  ],
  [
    "cash with a tip paid by card",
    { settlement: { summary: tipped }, cashCollection: cash(UNSPECIFIED) },
    ["cashCollection 10000", "tip 500", "customerServiceFee -200", "commission -800", "netPayout 9500"],
  ],
  [
    "cash collected in part",
    { settlement: { summary }, cashCollection: cash(COLLECTED_PARTIAL, 4000n) },
    ["cashExpected 10000", "cashCollected 4000", "fare 9800", "commission -800", "netPayout 9000"],
  ],
  ["cash alone", { cashCollection: cash(UNSPECIFIED) }, ["cashCollection 10000"]],
  ["a summary that does not add up", { settlement: { summary: { ...summary, commissionCents: 900n } } }, []],
])("settles %s", (_name, fields, rows) => {
  const order = create(OrderSchema, { paymentMethod: "stripe", stops: [{}, {}, {}], ...fields });
  const receipt = settlementReceiptRows(order);
  expect(receipt?.rows.map(({ key, amountCents }) => `${key} ${amountCents}`) ?? []).toEqual(rows);
  // The waypoint's index counts from zero, so index 2 of the three stops is stop number 3.
  if (order.cashCollection) expect(receipt?.cash).toEqual({ point: "stop", stopNumber: 3 });

  // Run for each case again: with prices hidden, only cash lines may remain, or no receipt at all.
  const hidden = settlementReceiptRows(order, { hidePricing: true });
  expect(hidden?.rows.every(({ key }) => key.startsWith("cash")) ?? true).toBe(true);
});
