/*
 * Builds the receipt from two sources: the settlement summary, used only when its figures agree
 * with each other, and the cash that the driver had to collect. The summary's earnings set the
 * amount if there are any, otherwise the cash does. When both exist, they are reconciled, and the
 * outcome decides which rows lead to the payout. Amounts are bigint cents throughout, so 0n is a
 * valid figure and missing values are compared with undefined.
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

type Breakdown = { customerFee: bigint; commission: bigint; transport: bigint; tip: bigint; earnings: bigint };

/** A summary counts only if it adds up. */
function settlementBreakdown(summary: SettlementSummary | undefined): Breakdown | undefined {
  // A missing summary becomes an empty object, so its fields are undefined and the next check
  // returns.
  const { platformFeeCents, customerFeeCents, commissionCents, grossCents, tipCents, netCents } = summary ?? {};
  if (platformFeeCents === undefined || customerFeeCents === undefined || commissionCents === undefined)
    return undefined;
  if (grossCents === undefined || tipCents === undefined || netCents === undefined) return undefined;
  // Gross holds fare, customer fee and tip. With gross 12000, fee 500 and tip 1000, the transport
  // is 10500.
  const transport = grossCents - customerFeeCents - tipCents;
  if ([customerFeeCents, commissionCents, transport, tipCents].some((cents) => cents < 0n)) return undefined;
  // The platform fee must be exactly customer fee plus commission: 2000 = 500 + 1500.
  if (commissionCents !== platformFeeCents - customerFeeCents) return undefined;
  // Continuing the example, 10500 + 1000 - 1500 must equal a net of 10000. One cent of difference
  // discards the whole breakdown.
  if (transport + tipCents - commissionCents !== netCents) return undefined;
  return { customerFee: customerFeeCents, commission: commissionCents, transport, tip: tipCents, earnings: netCents };
}

const outcomeKeys = new Map<number, SettlementReceipt["cashOutcomeKey"]>([
  [CashCollectionOutcome.COLLECTED_FULL, "cashOutcome.collected"],
  [CashCollectionOutcome.COLLECTED_PARTIAL, "cashOutcome.partial"],
  [CashCollectionOutcome.NOT_COLLECTED, "cashOutcome.notCollected"],
]);

/**
 * Before an outcome is reported, the expected amount counts; uncollected cash is 0n. A full
 * collection without a reported amount falls back to the expected one, but a partial one stays
 * undefined, because its size is not known.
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
  // Indexes start at 0 and stop numbers at 1, so index 2 is stop 3 unless it is the dropoff.
  return index === dropoffIndexOf(order) ? { point: "dropoff" } : { point: "stop", stopNumber: index + 1 };
}

/**
 * Blank entries are passed over, and the result is trimmed and in capitals: undefined, " " and "
 * chf " give "CHF".
 */
const firstCurrency = (...currencies: (string | undefined)[]) =>
  (currencies.find((currency) => currency?.trim()) ?? "EUR").trim().toUpperCase();

/** The receipt of an order for those who drive it, or nothing while there is nothing to settle. */
export function settlementReceiptRows(
  order: Order,
  { hidePricing = false }: { hidePricing?: boolean } = {},
): SettlementReceipt | undefined {
  // Collection details that are not marked as required are ignored from here on, as if the order
  // had no cash.
  const cash = order.cashCollection?.required ? order.cashCollection : undefined;
  const breakdown = hidePricing ? undefined : settlementBreakdown(order.settlement?.summary);
  const source = cash ? "cash" : paymentSourceText(order);
  // Without cash, an order of method "other" gets a receipt only if a valid breakdown shows a tip
  // or a commission.
  if (!cash && paymentMethodFromText(source) === "other" && !breakdown?.tip && !breakdown?.commission) return undefined;

  const collected = cash && cashAmount(cash);
  // Uncollected cash is 0n and still yields a receipt, since `??` passes over undefined only. With
  // `hidePricing` there is no breakdown, so only cash can supply the amount.
  const amountCents = breakdown?.earnings ?? collected;
  if (amountCents === undefined) return undefined;

  const currency = firstCurrency(
    order.settlement?.currency,
    order.settlement?.summary?.currency,
    cash?.expectedAmount?.currency,
    order.fareTotal?.currency,
  );
  const row = (key: SettlementRowKey, cents: bigint, tone: SettlementRow["tone"]): SettlementRow => ({
    key,
    amountCents: cents,
    currency,
    tone,
  });
  const unlessZero = (entry: SettlementRow) => (entry.amountCents === 0n ? [] : [entry]);

  const fromCash = breakdown && collected !== undefined ? reconcileCash(breakdown, collected) : undefined;
  // The rows shown must lead to the payout. If the cash explains it, the cash row is the starting
  // point and the fare is left out: 12000 - 500 - 1500 = 10000. Otherwise the fare starts, already
  // without the customer fee: 10500 + 1000 - 1500 = 10000. With neither tip nor commission, the
  // payout stands alone.
  const earnings = breakdown && [
    ...(fromCash
      ? [
          ...(fromCash.tipOnTop ? [row("tip", breakdown.tip, "credit")] : []),
          ...unlessZero(row("customerServiceFee", -breakdown.customerFee, "debit")),
          ...unlessZero(row("commission", -breakdown.commission, "debit")),
        ]
      : breakdown.tip || breakdown.commission
        ? [
            ...unlessZero(row("fare", breakdown.transport, "credit")),
            ...unlessZero(row("tip", breakdown.tip, "credit")),
            ...unlessZero(row("commission", -breakdown.commission, "debit")),
          ]
        : []),
    row("netPayout", breakdown.earnings, "total"),
  ];

  const payment = orderPaymentPresentation({ ...order, paymentMethod: source });
  // Undefined until an outcome is reported, and then the status comes from the general payment
  // presentation. After that, only a full collection counts as "paid"; partial and missing cash
  // require action.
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
    rows: [...cashRows(cash, collected, row), ...(earnings ?? [])],
    noteKey:
      fromCash && breakdown && breakdown.customerFee + breakdown.commission > 0n
        ? "note.cashFeesFromBalance"
        : undefined,
  };
}

/** Whether the cash in the driver's hands explains what he earns; a tip may have been paid on top. */
function reconcileCash(
  { customerFee, commission, tip, earnings }: Breakdown,
  collected: bigint,
): { tipOnTop: boolean } | undefined {
  // In the example, 12000 collected leaves 10000, which matches the earnings with the tip
  // included. With 11000 collected, 9000 is left and only the tip of 1000 closes the gap, so it
  // was on top. Any other remainder gives undefined.
  const kept = collected - customerFee - commission;
  if (kept === earnings) return { tipOnTop: false };
  return tip !== 0n && kept + tip === earnings ? { tipOnTop: true } : undefined;
}

function cashRows(
  cash: CashCollection | undefined,
  collected: bigint | undefined,
  row: (key: SettlementRowKey, cents: bigint, tone: SettlementRow["tone"]) => SettlementRow,
): SettlementRow[] {
  if (!cash) return [];
  if (cash.outcome === CashCollectionOutcome.UNSPECIFIED) {
    return collected === undefined ? [] : [row("cashCollection", collected, "credit")];
  }
  const expected: Money | undefined = cash.expectedAmount;
  // A full collection of the expected amount needs one row. If 12000 was expected and 11000
  // collected, both amounts are listed.
  const isAsExpected = cash.outcome === CashCollectionOutcome.COLLECTED_FULL && expected?.amountCents === collected;
  return [
    ...(expected && !isAsExpected ? [row("cashExpected", expected.amountCents, "neutral")] : []),
    ...(collected === undefined ? [] : [row("cashCollected", collected, "neutral")]),
  ];
}
