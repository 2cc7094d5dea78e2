import { CashCollectionOutcome, type Order, OrderOrigin } from "#sdk/gen/orders/v1/order_pb";

export const TAX_BPS = 1900n;

export const withTax = (netCents: bigint) => (netCents * (10_000n + TAX_BPS) + 5_000n) / 10_000n;

/** Whether the platform has the money before a driver is searched for. Monthly invoices and cash come later. */
export const isPaidOnline = ({ paymentMethod }: Pick<Order, "paymentMethod">): boolean =>
  paymentMethod === "stripe" || paymentMethod === "ledger";

export const smaller = (one: bigint, other: bigint) => (one < other ? one : other);

type PricedOrder = Pick<
  Order,
  "fareTotal" | "origin" | "pricingSnapshot" | "cargoInsurance" | "paymentMethod" | "cashCollection"
>;

/** Who pays and gets what for an order, in cents. */
type OrderMoney = {
  /** What the customer owes, with the tax. */
  due: bigint;
  /** What of it is the platform's fee. */
  fee: bigint;
  /** What of it insures the goods. */
  premium: bigint;
  /** What the platform pays for the customer. */
  voucher: bigint;
  /** The price of the transport, whoever pays for it. */
  transport: bigint;
  /** What the driver has taken. Until he says otherwise, he gets what is agreed. */
  cash: bigint;
};

export function moneyOf(order: PricedOrder): OrderMoney {
  const priceCents = order.fareTotal?.amountCents ?? 0n;
  // Fleets agree their own prices without the tax.
  const due = order.origin === OrderOrigin.MARKETPLACE ? priceCents : withTax(priceCents);
  const fee = order.pricingSnapshot?.customerFee?.amountCents ?? 0n;
  const premium = order.cargoInsurance?.premiumCents ?? 0n;
  const voucher = order.pricingSnapshot?.discountTotal?.amountCents ?? 0n;
  return { due, fee, premium, voucher, transport: due - fee - premium + voucher, cash: cashOf(order, due) };
}

function cashOf({ paymentMethod, cashCollection }: PricedOrder, due: bigint): bigint {
  const { outcome, reportedAmount, expectedAmount } = cashCollection ?? {};
  if (paymentMethod !== "cash" || outcome === CashCollectionOutcome.NOT_COLLECTED) return 0n;
  if (outcome === CashCollectionOutcome.COLLECTED_PARTIAL) return reportedAmount?.amountCents ?? 0n;
  return (reportedAmount ?? expectedAmount)?.amountCents ?? due;
}
