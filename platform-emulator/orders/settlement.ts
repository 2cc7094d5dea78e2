import { create } from "@bufbuild/protobuf";
import { type Order, type OrderSettlement, OrderSettlementSchema } from "#sdk/gen/orders/v1/order_pb";

/** What the platform keeps of the transport's price, in hundredths of a percent. */
const COMMISSION_BPS = 1200n;

/** How the fare of a platform order is shared out: gross holds the customer's fee, net is what the carrier earns. */
export function settlementOf(order: Pick<Order, "fareTotal" | "pricingSnapshot">, tipCents = 0n): OrderSettlement {
  const currency = order.fareTotal?.currency || "EUR";
  const fareCents = order.fareTotal?.amountCents ?? 0n;
  const customerFeeCents = order.pricingSnapshot?.customerFee?.amountCents ?? 0n;
  const transportCents = fareCents - customerFeeCents;
  const commissionCents = (transportCents * COMMISSION_BPS + 5_000n) / 10_000n;
  return create(OrderSettlementSchema, {
    currency,
    summary: {
      platformFeeCents: customerFeeCents + commissionCents,
      customerFeeCents,
      commissionCents,
      grossCents: fareCents + tipCents,
      tipCents,
      netCents: transportCents + tipCents - commissionCents,
      currency,
    },
  });
}
