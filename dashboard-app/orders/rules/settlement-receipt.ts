/*
 * Builds the receipt that shows a carrier what an order earns and how its cash was handled.
 * settlementReceiptRows reads the required cash collection and the settlement summary, then tests
 * whether the two explain each other. That reconciliation decides how the rows run: down from the
 * cash in hand, or down from the fare. Earnings take precedence as the headline amount, with the
 * cash amount as the fallback when there is no usable breakdown. Amounts stay bigint cents
 * throughout.
 */
import type { Money } from "#sdk/gen/common/v1/types_pb";
import {
  type CashCollection,
  CashCollectionOutcome,
  type Order,
  type SettlementSummary,
} from "#sdk/gen/orders/v1/order_pb";
import {
  orderPaymentPresentation,
  type PaymentDisplayStatus,
  type PaymentMethodLabelKey,
  type PaymentRefund,
  paymentSourceText,
} from "./order-payment";
import { paymentMethodFromText } from "./payment-method";
import { dropoffIndexOf } from "./route-waypoints";

export type SettlementRowKey =
  | "fare"
  | "tip"
  | "customerServiceFee"
  | "commission"
  | "cashCollection"
  | "cashExpected"
  | "cashCollected"
  | "netPayout";

/** A line of the receipt; what is taken away is below 0. Labels stand below `orderSettlement.row`. */
export type SettlementRow = {
  key: SettlementRowKey;
  amountCents: bigint;
  currency: string;
  tone: "credit" | "debit" | "total" | "neutral";
};

type CashPoint = { point: "pickup" | "dropoff" | "unknown" } | { point: "stop"; stopNumber: number };

/** What a carrier gets for an order, and what became of the cash. */
export type SettlementReceipt = {
  amountCents: bigint;
  amountCurrency: string;
  amountSource: "net_payout" | "cash_collection";
  /** Where the driver takes the money; nothing for orders that are paid otherwise. */
  cash?: CashPoint;
  /** A key of the `orderLifecycle` texts. */
  methodLabelKey: PaymentMethodLabelKey;
  paymentDisplayStatus?: PaymentDisplayStatus;
  /** A key of the `orderSettlement` texts that says more than the status. */
  cashOutcomeKey?: "cashOutcome.collected" | "cashOutcome.partial" | "cashOutcome.notCollected";
  refund: PaymentRefund;
  rows: SettlementRow[];
  noteKey?: "note.cashFeesFromBalance";
};

/** How the fare of an order is shared out. */
export type EarningsBreakdown = {
  customerFeeCents: bigint;
  commissionCents: bigint;
  transportCents: bigint;
  tipCents: bigint;
  earningsCents: bigint;
};

type SettlementAmounts = Omit<SettlementSummary, "$typeName" | "$unknown" | "currency">;

/** Reads a summary; one that does not add up says nothing. */
export function parseEarningsBreakdown(summary: SettlementAmounts | undefined): EarningsBreakdown | null {
  // A missing summary becomes an empty object and so ends as null below. The checks compare with
  // undefined because 0n is a valid amount.
  const { platformFeeCents, customerFeeCents, commissionCents, grossCents, tipCents, netCents } = summary ?? {};
  if (platformFeeCents === undefined || customerFeeCents === undefined || commissionCents === undefined) return null;
  if (grossCents === undefined || tipCents === undefined || netCents === undefined) return null;
  // Gross holds the fare, the customer fee and the tip: 5000 - 300 - 200 leaves 4500 for
  // transport. With a platform fee of 1050, commission must be 1050 - 300 = 750, and net must be
  // 4500 + 200 - 750 = 3950.
  const transportCents = grossCents - customerFeeCents - tipCents;
  if ([customerFeeCents, commissionCents, transportCents, tipCents].some((cents) => cents < 0n)) return null;
  if (commissionCents !== platformFeeCents - customerFeeCents) return null;
  if (transportCents + tipCents - commissionCents !== netCents) return null;
  return { customerFeeCents, commissionCents, transportCents, tipCents, earningsCents: netCents };
}

const outcomeKeys = new Map<number, SettlementReceipt["cashOutcomeKey"]>([
  [CashCollectionOutcome.COLLECTED_FULL, "cashOutcome.collected"],
  [CashCollectionOutcome.COLLECTED_PARTIAL, "cashOutcome.partial"],
  [CashCollectionOutcome.NOT_COLLECTED, "cashOutcome.notCollected"],
]);

/**
 * Before an outcome is known, the expected amount stands in. A full collection without a reported
 * amount falls back to the expected one, but a partial one gives undefined, since what was handed
 * over is unknown.
 */
function cashAmount({ outcome, expectedAmount, reportedAmount }: CashCollection): bigint | undefined {
  if (outcome === CashCollectionOutcome.UNSPECIFIED) return expectedAmount?.amountCents;
  if (outcome === CashCollectionOutcome.NOT_COLLECTED) return 0n;
  const isFull = outcome === CashCollectionOutcome.COLLECTED_FULL;
  return (reportedAmount ?? (isFull ? expectedAmount : undefined))?.amountCents;
}

function cashPoint(order: Pick<Order, "stops">, index: number | undefined): CashPoint {
  if (index === undefined || index < 0) return { point: "unknown" };
  if (index === 0) return { point: "pickup" };
  // The pickup counts as number 1, so the stop at index 1 is shown as stop 2.
  return index === dropoffIndexOf(order) ? { point: "dropoff" } : { point: "stop", stopNumber: index + 1 };
}

/**
 * Blank currencies are skipped like missing ones, and the first usable one is normalised to upper
 * case.
 */
const firstCurrency = (...currencies: (string | undefined)[]) =>
  (currencies.find((currency) => currency?.trim()) ?? "EUR").trim().toUpperCase();

/** The receipt of an order for those who drive it, or nothing while there is nothing to settle. */
export function settlementReceiptRows(
  order: Order,
  { hidePricing = false }: { hidePricing?: boolean } = {},
): SettlementReceipt | undefined {
  const cash = order.cashCollection?.required ? order.cashCollection : undefined;
  // Hiding prices removes the breakdown, and with it the earnings rows; a cash order still shows
  // its cash amounts.
  const breakdown = hidePricing ? null : parseEarningsBreakdown(order.settlement?.summary);
  const source = cash ? "cash" : paymentSourceText(order);
  const isPlain = !breakdown?.tipCents && !breakdown?.commissionCents;
  // An order without cash gets no receipt if its payment method reads as "other" and there is
  // neither tip nor commission to show.
  if (!cash && isPlain && paymentMethodFromText(source) === "other") return undefined;

  const collected = cash && cashAmount(cash);
  // The ?? keeps earnings of 0n as a real result instead of moving on to the cash.
  const amountCents = breakdown?.earningsCents ?? collected;
  if (amountCents === undefined) return undefined;

  const currency = firstCurrency(
    order.settlement?.currency,
    order.settlement?.summary?.currency,
    cash?.expectedAmount?.currency,
    order.fareTotal?.currency,
  );
  const row: RowBuilder = (key, cents, tone) => ({ key, amountCents: cents, currency, tone });
  const fromCash = breakdown && collected !== undefined ? reconcileCash(breakdown, collected) : undefined;

  const payment = orderPaymentPresentation({ ...order, paymentMethod: source });
  // An unspecified outcome has no entry in the map, so the status of the payment itself is shown
  // until the collection is reported.
  const cashOutcomeKey = cash && outcomeKeys.get(cash.outcome);
  const isCollected = cash?.outcome === CashCollectionOutcome.COLLECTED_FULL;
  return {
    amountCents,
    amountCurrency: currency,
    amountSource: breakdown ? "net_payout" : "cash_collection",
    cash: cash && cashPoint(order, cash.waypoint?.index),
    methodLabelKey: payment.methodLabelKey,
    paymentDisplayStatus: cashOutcomeKey ? (isCollected ? "paid" : "requiresAction") : payment.displayStatusKey,
    cashOutcomeKey,
    refund: payment.refund,
    rows: [...cashRows(cash, collected, row), ...(breakdown ? earningsRows(breakdown, fromCash, row) : [])],
    noteKey:
      fromCash && breakdown && breakdown.customerFeeCents + breakdown.commissionCents > 0n
        ? "note.cashFeesFromBalance"
        : undefined,
  };
}

type RowBuilder = (key: SettlementRowKey, cents: bigint, tone: SettlementRow["tone"]) => SettlementRow;
type CashReconciliation = { tipOnTop: boolean };

/** From what was paid, in the driver's hand or to the platform, down to what the carrier keeps. */
function earningsRows(breakdown: EarningsBreakdown, fromCash: CashReconciliation | undefined, row: RowBuilder) {
  const { customerFeeCents, commissionCents, transportCents, tipCents, earningsCents } = breakdown;
  const payout = row("netPayout", earningsCents, "total");
  // With neither cash to reconcile, tip nor commission, the payout row says it all.
  if (!fromCash && !tipCents && !commissionCents) return [payout];
  const showsTip = !fromCash || fromCash.tipOnTop;
  // With reconciled cash, the cash row already stands for the fare, so fare is zeroed and the
  // customer fee is deducted: 5000 - 300 - 750 = 3950. Otherwise the rows start at transport,
  // which excludes that fee: 4500 + 200 - 750 = 3950.
  const parts = [
    row("fare", fromCash ? 0n : transportCents, "credit"),
    row("tip", showsTip ? tipCents : 0n, "credit"),
    row("customerServiceFee", fromCash ? -customerFeeCents : 0n, "debit"),
    row("commission", -commissionCents, "debit"),
  ];
  // Parts of 0 disappear, but the payout stays even at 0.
  return [...parts.filter(({ amountCents }) => amountCents !== 0n), payout];
}

/** Whether the cash in the driver's hands explains what he earns; a tip may have been paid on top. */
function reconcileCash(
  { customerFeeCents, commissionCents, tipCents, earningsCents }: EarningsBreakdown,
  collected: bigint,
): CashReconciliation | undefined {
  // With a fee of 300, commission of 750, tip of 200 and earnings of 3950, collecting 5000 keeps
  // 3950, so the tip was in the cash. Collecting 4800 keeps 3750, and the tip on top closes the
  // gap. Any other sum gives undefined, and the rows start from the fare.
  const keptCents = collected - customerFeeCents - commissionCents;
  if (keptCents === earningsCents) return { tipOnTop: false };
  return tipCents !== 0n && keptCents + tipCents === earningsCents ? { tipOnTop: true } : undefined;
}

function cashRows(cash: CashCollection | undefined, collected: bigint | undefined, row: RowBuilder): SettlementRow[] {
  if (!cash) return [];
  if (cash.outcome === CashCollectionOutcome.UNSPECIFIED) {
    return collected === undefined ? [] : [row("cashCollection", collected, "credit")];
  }
  const expected: Money | undefined = cash.expectedAmount;
  // The expected amount gets its own row unless a full collection matches it exactly; repeating
  // the same figure would add nothing.
  const isAsExpected = cash.outcome === CashCollectionOutcome.COLLECTED_FULL && expected?.amountCents === collected;
  return [
    ...(expected && !isAsExpected ? [row("cashExpected", expected.amountCents, "neutral")] : []),
    ...(collected === undefined ? [] : [row("cashCollected", collected, "neutral")]),
  ];
}
