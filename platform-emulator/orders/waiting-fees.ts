/*
 * Turns the recorded arrival and completion times of an order's stops into waiting fees, under the
 * terms held in its pricing snapshot.
 */
import { create } from "@bufbuild/protobuf";
import { timestampMs } from "@bufbuild/protobuf/wkt";
import { type Order, type OrderExtra, OrderExtraSchema, type OrderRouteProgress } from "#sdk/gen/orders/v1/order_pb";
import { bookedLoadingMinutes, waitingSince } from "./loading-time";

/** What the driver's waiting costs beyond the free and the booked time: one extra for each stop where he waited longer. */
export function waitingFeesOf(order: Order, progress: OrderRouteProgress | undefined): OrderExtra[] {
  const terms = order.pricingSnapshot?.waitingTerms;
  // Without a block length the division below would have no meaning, and without a price there is
  // nothing to charge.
  if (!terms?.blockMinutes || terms.blockPriceCents <= 0n) return [];
  const includedMinutes = terms.freeMinutes + bookedLoadingMinutes(order);
  return (progress?.waypoints ?? []).flatMap(({ waypoint, arrivedAt, completedAt }) => {
    // A stop that is not completed yet costs nothing so far.
    if (!waypoint || !arrivedAt || !completedAt) return [];
    const waitedMs = timestampMs(completedAt) - waitingSince(order, waypoint, arrivedAt).getTime();
    const extraMinutes = waitedMs / 60_000 - includedMinutes;
    if (extraMinutes <= 0) return [];
    // A block that has begun counts in full. With 45 minutes included, a wait of 62 leaves 17; in
    // blocks of 15 that makes 2, at 500 cents each 1,000.
    const cents = BigInt(Math.ceil(extraMinutes / terms.blockMinutes)) * terms.blockPriceCents;
    // A maximum of 0 means no limit. It applies to each stop by itself, not to the sum.
    const totalPriceCents = terms.maxFeeCents && cents > terms.maxFeeCents ? terms.maxFeeCents : cents;
    const extraId = `waiting-fee-${waypoint.index + 1}`;
    const price = { unitPriceCents: totalPriceCents, totalPriceCents };
    return create(OrderExtraSchema, { extraId, name: "Waiting time", quantity: 1, ...price });
  });
}
