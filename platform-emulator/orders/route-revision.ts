/*
 * Serves the two steps of a route change. The preview runs the checks, computes the price and
 * stores it under a random id. Applying computes the price afresh, compares it with the stored one
 * and runs the checks again, since the driver may have moved on in between. Then it either asks
 * the customer for the difference, or changes the order at once and settles any open or surplus
 * payments.
 */
import { randomUUID } from "node:crypto";
import { Code, ConnectError, type ServiceImpl } from "@connectrpc/connect";
import { CarrierEngagementState, type OrderService } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { endOpenPayments } from "../payments/open-payments";
import { isPaidAhead, returnDifference } from "../payments/surcharges";
import { assertCurrent } from "../rpc/refusal";
import { orderFor } from "./order-access";
import { byCaller } from "./order-changes";
import { isSameRoute } from "./order-route";
import { ownOpenOrder } from "./own-order";
import { askForDifference, dropPendingRoute } from "./pending-change";
import { assertCashStop, assertRevisable, lockedStops, revisedPriceOf, reviseRoute } from "./revised-route";

/** A new route for an order under way: priced first, then applied. */
export function routeRevisionMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  const { store } = backend;
  const previewKey = (id: string) => `route-preview/${id}`;

  return {
    previewOrderRouteRevision: (request, context) => {
      const [, order] = ownOpenOrder(backend, context, request.orderId);
      assertCurrent(request.etag, order.etag, "the order");
      assertRevisable(backend, order, request);
      const { fare: revisedFare } = revisedPriceOf(backend, order, request);
      const current = order.fareTotal?.amountCents ?? 0n;
      // Falls back to euros if the order has no fare or its currency is empty.
      const money = (amountCents: bigint) => ({ amountCents, currency: order.fareTotal?.currency || "EUR" });
      const previewId = randomUUID();
      // Stored as text, the form in which applying compares it.
      store.values.set(previewKey(previewId), String(revisedFare));
      // lockedStops is a count and the answer an index, so -1 says that nothing is locked. The two
      // added to the stops are pickup and dropoff. A lower price counts as a payment adjustment as
      // well, because a paid order then gets money back.
      return {
        preview: {
          previewId,
          routeChanged: !isSameRoute(order, request),
          currentTotalWaypoints: order.routeWaypoints.length,
          proposedTotalWaypoints: request.stops.length + 2,
          lockedThroughWaypointIndex: lockedStops(backend, order) - 1,
          driverAckRequired: !!order.assignment || order.carrierEngagement?.state === CarrierEngagementState.ACCEPTED,
          paymentAdjustmentRequired: revisedFare !== current && isPaidAhead(order),
          currentFareTotal: money(current),
          revisedFareTotal: money(revisedFare),
          fareDelta: money(revisedFare - current),
        },
      };
    },

    applyOrderRouteRevision: (request, context) => {
      const [caller, order] = ownOpenOrder(backend, context, request.orderId);
      assertCurrent(request.etag, order.etag, "the order");
      const price = revisedPriceOf(backend, order, request);
      // An unknown preview id finds nothing, which equals no price, so a route can't be applied
      // without a preview.
      if (store.values.get(previewKey(request.previewId)) !== String(price.fare)) {
        throw new ConnectError("the price has changed", Code.Aborted);
      }
      assertRevisable(backend, order, request);
      assertCashStop(order, request.cashCollectionWaypoint?.index, lockedStops(backend, order));
      const actor = byCaller(caller);
      const moreCents = price.fare - (order.fareTotal?.amountCents ?? 0n);
      // Only a higher price on an order paid ahead has to wait, and the order that goes back then
      // still has its old route. Cheaper, equal and invoiced changes go on below.
      if (moreCents > 0n && isPaidAhead(order)) {
        return { order: orderFor(askForDifference(backend, order, request, moreCents, actor), caller) };
      }
      // A change that was still waiting for payment is dropped in the same step, as the new route
      // replaces it.
      const revised = reviseRoute(backend, order, request, price, { actor, also: dropPendingRoute });
      // What was to be paid until now had another price.
      if (moreCents !== 0n) endOpenPayments(store, order.id);
      // The sign is turned: if the price falls from 13,000 to 10,000, moreCents is -3,000 and
      // 3,000 go back.
      if (moreCents < 0n && isPaidAhead(order)) returnDifference(backend, order, -moreCents);
      return { order: orderFor(revised, caller) };
    },
  };
}
