import { create } from "@bufbuild/protobuf";
import { type Order, type OrderSettlement, OrderSettlementSchema } from "#sdk/gen/orders/v1/order_pb";
import { moneyOf, smaller } from "./order-money";

/** What the platform keeps of the transport's price, in hundredths of a percent. */
const COMMISSION_BPS = 1200n;

/**
 * How the money for a platform order is shared out: gross holds the customer's fee, net is what the carrier earns. Where the
 * driver got less cash than agreed, his earnings come first, then the platform's fees, and last the insurance.
 */
export function settlementOf(order: Order, tipCents = 0n): OrderSettlement {
  const currency = order.fareTotal?.currency || "EUR";
  const { due, fee, voucher, transport, cash } = moneyOf(order);
  const agreedCommissionCents = (transport * COMMISSION_BPS + 5_000n) / 10_000n;
  const paidCents = (order.paymentMethod === "cash" ? cash : due) + voucher;
  const earnedCents = smaller(paidCents, transport - agreedCommissionCents);
  const platformFeeCents = smaller(paidCents - earnedCents, fee + agreedCommissionCents);
  const customerFeeCents = smaller(platformFeeCents, fee);
  return create(OrderSettlementSchema, {
    currency,
    summary: {
      platformFeeCents,
      customerFeeCents,
      commissionCents: platformFeeCents - customerFeeCents,
      grossCents: earnedCents + platformFeeCents + tipCents,
      tipCents,
      netCents: earnedCents + tipCents,
      currency,
    },
  });
}
