/*
 * Handlers for editing a placed order share one path: an `own…` lookup yields the caller and the
 * order, the handler's own checks run, and `changeOrder` gets the request's etag and a callback.
 * The callback edits the draft and returns the happenings that belong to the change, or nothing.
 * The result then goes through `orderFor`, which shapes the reply for that caller. Checks that
 * need only the stored order stand before `changeOrder`, so a refusal there leaves the order as it
 * was.
 */
import { create } from "@bufbuild/protobuf";
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  type Order,
  type OrderService,
  OrderWaypointTimeWindowSchema,
  WaypointKind,
} from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { stopBooking } from "../facilities/slots";
import { invalid, notFound, refusal } from "../rpc/refusal";
import { assignTo } from "./assignment";
import { assertGoodsAddUp, assertReachedStopsStay } from "./goods-allocations";
import { isWithPartner, orderFor } from "./order-access";
import { byCaller, changeOrder } from "./order-changes";
import { applyDetails } from "./order-details";
import { findWaypoint } from "./order-route";
import { ownDispatchedOrder, ownInternalOrder, ownOpenOrder } from "./own-order";

/** Changes of an order that is already placed. */
export function orderEditingMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  const { store } = backend;

  return {
    updateOrderDetails: (request, context) => {
      const [caller, order] = ownInternalOrder(backend, context, request.id);
      const changed = changeOrder(backend, order, request.etag, (draft) => {
        applyDetails(backend, draft, request);
        return undefined;
      });
      return { order: orderFor(changed, caller) };
    },

    rescheduleOrder: ({ id, scheduledTime, etag }, context) => {
      const [caller, order] = ownOpenOrder(backend, context, id);
      const changed = changeOrder(backend, order, etag, (draft) => {
        draft.scheduledTime = scheduledTime;
        return [{ actor: byCaller(caller) }];
      });
      return { order: orderFor(changed, caller) };
    },

    updateInternalOrderSchedule: ({ id, scheduledTime, estimatedDurationMin, etag }, context) => {
      const [caller, order] = ownInternalOrder(backend, context, id);
      const changed = changeOrder(backend, order, etag, (draft) => {
        draft.scheduledTime = scheduledTime ?? draft.scheduledTime;
        // Zero or less leaves the estimate alone: with 45 minutes stored, 0 keeps 45 and 60
        // replaces it.
        if (estimatedDurationMin > 0) draft.estimatedDurationMin = estimatedDurationMin;
        return [{ actor: byCaller(caller) }];
      });
      return { order: orderFor(changed, caller) };
    },

    updateInternalOrderScheduleAssignment: ({ id, scheduledTime, estimatedDurationMin, etag, assignment }, context) => {
      const [caller, order] = ownDispatchedOrder(backend, context, id);
      const changed = changeOrder(backend, order, etag, (draft) => {
        draft.scheduledTime = scheduledTime ?? draft.scheduledTime;
        if (estimatedDurationMin > 0) draft.estimatedDurationMin = estimatedDurationMin;
        // The draft already has its new time and duration when `assignTo` gets it, so schedule and
        // assignment go through as one change under one etag.
        return [{ actor: byCaller(caller) }, ...(assignment ? assignTo(backend, caller, draft, assignment) : [])];
      });
      return { order: orderFor(changed, caller) };
    },

    updateWaypointTimeWindow: ({ etag, orderId, waypointId, timeWindow, windowType }, context) => {
      const [caller, order] = ownInternalOrder(backend, context, orderId);
      const waypoint = findWaypoint(order, { waypointId });
      if (!waypoint) throw notFound("stop");
      // When a slot is booked for the stop, the booking decides its window, so a manual edit is
      // refused before anything is touched.
      if (stopBooking(backend, order.id, waypointId)) {
        throw refusal(Code.FailedPrecondition, "WAYPOINT_WINDOW_BOOKED", "a booked slot sets this window");
      }
      const changed = changeOrder(backend, order, etag, (draft) => {
        // The stop's old entry is dropped and the new one appended, so the stop ends up with at
        // most one window. A request without a time window only removes the old entry.
        const others = draft.waypointTimeWindows.filter((entry) => entry.waypoint?.waypointId !== waypointId);
        const window = timeWindow && create(OrderWaypointTimeWindowSchema, { waypoint, timeWindow, windowType });
        draft.waypointTimeWindows = window ? [...others, window] : others;
        // Only a pickup moves the order's scheduled time: to the start of the window, or to its
        // end if it has no start. A pickup window from 08:00 to 10:00 UTC gives 08:00, one that
        // has only the end gives 10:00. Clearing the window keeps the scheduled time.
        const begin = waypoint.kind === WaypointKind.PICKUP && (timeWindow?.start ?? timeWindow?.end);
        if (begin) draft.scheduledTime = timestampDate(begin).toISOString();
        return [{ actor: byCaller(caller) }];
      });
      return { order: orderFor(changed, caller) };
    },

    updateOrderGoodsAllocations: ({ id, allocations, etag }, context) => {
      const [caller, order] = ownInternalOrder(backend, context, id);
      assertReachedStopsStay(order, allocations, store.routeProgress.get(id));
      assertGoodsAddUp(order, allocations);
      // The etag in the message wins, and the If-Match header counts only when that one is empty.
      const changed = changeOrder(backend, order, etag || ifMatch(context), (draft) => {
        // Each allocation gets the waypoint found on the stored order in place of the one the
        // client sent.
        draft.goodsAllocations = allocations.map((entry) => ({
          ...entry,
          waypoint: findWaypoint(order, entry.waypoint),
        }));
      });
      return { order: orderFor(changed, caller) };
    },

    updateInternalOrderPrice: ({ id, priceCents, currency, clearPrice, etag }, context) => {
      const [caller, order] = ownInternalOrder(backend, context, id);
      assertPriceOpen(backend, order);
      // Clearing the price and setting it to zero both make the order free, which an order with
      // required cash collection can't be, as the driver would have nothing to collect. A negative
      // price is refused even together with `clearPrice`.
      const isFree = clearPrice || priceCents === 0n;
      if (priceCents < 0n || (isFree && order.cashCollection?.required)) {
        throw refusal(Code.InvalidArgument, "ORDER_PRICE_INVALID", "the price is not valid");
      }
      const changed = changeOrder(backend, order, etag, (draft) => {
        // The old fare has to be read before it is overwritten, because the happening reports both
        // amounts. Clearing stores no fare at all, while a price of 0 stores an amount of zero
        // cents; 12550 without a currency becomes 125.50 EUR.
        const previousAmount = draft.fareTotal;
        const amount = { $typeName: "common.v1.Money", amountCents: priceCents, currency: currency || "EUR" } as const;
        draft.fareTotal = clearPrice ? undefined : amount;
        if (draft.pricingSnapshot) draft.pricingSnapshot.internalPriceSource = clearPrice ? "" : "manual";
        const kind = DispatchEventType.SELL_PRICE_CHANGED;
        return [{ kind, actor: byCaller(caller), amount: draft.fareTotal, previousAmount }];
      });
      return { order: orderFor(changed, caller) };
    },

    updateInternalOrderBuyPrice: ({ id, priceCents, clearPrice, etag }, context) => {
      const [caller, order] = ownInternalOrder(backend, context, id);
      const changed = changeOrder(backend, order, etag, (draft) => {
        const amount = clearPrice
          ? undefined
          : ({ $typeName: "common.v1.Money", amountCents: priceCents, currency: "EUR" } as const);
        // A partner pays its driver itself.
        const payee = isWithPartner(draft)
          ? draft.carrierEngagement
          : (draft.assignment?.externalAssignee ?? draft.assignment);
        // The price is kept on whoever is paid: the carrier engagement if a partner has the order,
        // otherwise the external assignee, otherwise the assignment itself. Without one of them
        // there is nowhere to put it.
        if (!payee) throw invalid("nobody drives this order yet");
        const previousAmount = payee.agreedPrice;
        payee.agreedPrice = amount;
        return [{ kind: DispatchEventType.BUY_PRICE_CHANGED, actor: byCaller(caller), amount, previousAmount }];
      });
      return { order: orderFor(changed, caller) };
    },
  };
}

const ifMatch = (context: HandlerContext) => context.requestHeader.get("if-match") ?? "";

/**
 * The sell price is fixed once `driverRecordCashCollection` has recorded an outcome, or once
 * `store.values` has an `invoiced/` key for the order. Only the presence of that key counts, not
 * its value.
 */
function assertPriceOpen({ store }: Backend, order: Order): void {
  if (order.cashCollection?.outcome) {
    throw refusal(Code.FailedPrecondition, "ORDER_CASH_COLLECTED", "the driver has already taken the cash");
  }
  if (store.values.has(`invoiced/${order.id}`)) {
    throw refusal(Code.FailedPrecondition, "ORDER_INVOICED", "the order is on an invoice");
  }
}
