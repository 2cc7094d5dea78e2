/*
 * Carries an order from the driver's acknowledgement over its stops to the end, with cash,
 * release, no-show and issues on the way. The driver's handlers pass through `drivenOrder`,
 * whereas the issue handlers ask only that `findOrder` yields the order. The position on the route
 * is kept in `store.routeProgress`; a stop event advances it, and `stageOfProgress` turns it into
 * the fields of the order, so the two have to be written together. Orders driven outside the
 * platform take the same steps in one go.
 */
import { clone, create } from "@bufbuild/protobuf";
import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { OrderStatus, TimeWindowSchema } from "#sdk/gen/common/v1/types_pb";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  CancellationParty,
  type Order,
  OrderCancellationKind,
  type OrderIssue,
  OrderIssueReporter,
  OrderIssueSchema,
  type OrderService,
  OrderTrackingStage,
  WaypointEventKind,
  WaypointKind,
} from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { ownParticipants } from "../chat/chat-people";
import { moveDriver } from "../dispatch/driver-positions";
import { callerOf, hasPermission } from "../rpc/caller-context";
import { forbidden, invalid, notFound, refusal } from "../rpc/refusal";
import { followSupportCase, openSupportCase } from "../support/support-cases";
import { assertStopTurn, followOnTour } from "../tours/tour-progress";
import { unassign } from "./assignment";
import { loadingTimeOf } from "./loading-time";
import { isBookedBy, isCarriedBy, isDriver, isOfFleet, isOwnOrder, orderFor } from "./order-access";
import { markCancelled } from "./order-cancellation";
import { byCaller, changeOrder, findOrder, type Happening } from "./order-changes";
import { raiseIssue } from "./order-issues";
import { findWaypoint } from "./order-route";
import { assertOpen } from "./own-order";
import { plannedTime } from "./planned-time";
import { assertProven } from "./proof";
import { evaluateArrival } from "./punctuality";
import { advanceProgress, stageOfProgress, startProgress } from "./route-progress";

const HOUR_MS = 3_600_000;
const TOLERANCE_MINUTES = 15;

/**
 * Looked up by event kind first and by waypoint kind second. `driverRecordWaypointEvent` refuses
 * an unset event kind and reads an unset waypoint kind as STOP, so neither needs an entry. A new
 * member of either enum does need one here.
 */
const HAPPENINGS = {
  [WaypointEventKind.ARRIVED]: {
    [WaypointKind.PICKUP]: DispatchEventType.ARRIVED_PICKUP,
    [WaypointKind.STOP]: DispatchEventType.ARRIVED_STOP,
    [WaypointKind.DROPOFF]: DispatchEventType.ARRIVED_DROPOFF,
  },
  [WaypointEventKind.COMPLETED]: {
    [WaypointKind.PICKUP]: DispatchEventType.COMPLETED_PICKUP,
    [WaypointKind.STOP]: DispatchEventType.COMPLETED_STOP,
    [WaypointKind.DROPOFF]: DispatchEventType.COMPLETED_DROPOFF,
  },
} as const;

/** What drivers do with an order, from taking it over to the last stop, and what goes wrong on the way. */
export function orderExecutionMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  const { store, clock } = backend;
  const now = () => timestampFromDate(clock.now());

  /** The caller and an order that he drives, or that he looks after for its driver. */
  function drivenOrder(context: HandlerContext, id: string): [Caller, Order] {
    const caller = callerOf(context);
    const order = findOrder(backend, caller, id);
    // Whoever isn't the driver needs both: the order must be carried on the caller's side, and the
    // caller must hold `fleetControl`. Whether the order is still open is checked last, so
    // outsiders are turned away before its state matters.
    const isDispatcher = isCarriedBy(order, caller) && hasPermission(caller, "fleetControl");
    if (!isDriver(order, caller) && !isDispatcher) throw forbidden("somebody else drives this order");
    assertOpen(order);
    return [caller, order];
  }

  return {
    driverAcknowledgeOrder: ({ id, etag }, context) => {
      const [caller, order] = drivenOrder(context, id);
      const changed = changeOrder(backend, order, etag, (draft) => {
        if (!draft.assignment) throw notFound("assignment");
        // This may be a dispatcher who acknowledges for the driver, so don't read it as the
        // driver's id.
        draft.assignment.acknowledgedBy = caller.userId;
        draft.assignment.acknowledgedAt = now();
        // A revision that was acknowledged before keeps its first time; only those that came since
        // are stamped. The assignment's own time above is renewed with each call.
        for (const revision of store.routeRevisions.list(id)) revision.driverAcknowledgedAt ??= now();
        // Written as a negation so that an unreadable time counts as soon: it parses to NaN, and
        // NaN is not greater than two hours. A pickup in 3 hours is not soon (10,800,000 >
        // 7,200,000 ms), one in 90 minutes or already past is.
        const leavesSoon = !(Date.parse(draft.scheduledTime) - clock.now().getTime() > 2 * HOUR_MS);
        // Only the stage directly after assignment moves on, so acknowledging again during the
        // trip doesn't set the order back.
        if (draft.trackingStage === OrderTrackingStage.DRIVER_ASSIGNED && leavesSoon) {
          draft.trackingStage = OrderTrackingStage.DRIVER_EN_ROUTE_TO_PICKUP;
        }
        return [{ kind: DispatchEventType.ACKNOWLEDGED, actor: byCaller(caller), detail: caller.userId }];
      });
      return { order: orderFor(changed, caller) };
    },

    driverRecordWaypointEvent: (request, context) => {
      const [caller, order] = drivenOrder(context, request.orderId);
      const { kind, location } = request;
      const waypoint = findWaypoint(order, request.waypoint);
      if (!waypoint || !kind) throw invalid("name the stop and what happened there");
      // The first event finds no stored progress and starts it from the route. It is not saved
      // yet, so a refusal further down leaves nothing behind.
      const progress = store.routeProgress.get(order.id) ?? startProgress(order.routeWaypoints, now());
      // Stops are taken strictly in order. When the route is finished there is no next waypoint,
      // the comparison fails as well, and a repeated last event is refused.
      if (progress.nextWaypoint?.index !== waypoint.index) {
        throw refusal(Code.FailedPrecondition, "ORDER_STATUS_TRANSITION", "another stop comes first");
      }
      // The order of stops across a tour binds only the driver; a dispatcher may record a stop out
      // of turn. Proof is demanded from both, but only for completing a stop, not for arriving.
      if (order.tourId && isDriver(order, caller)) assertStopTurn(backend, order, waypoint);
      if (kind === WaypointEventKind.COMPLETED) assertProven(backend, order, waypoint);

      const next = advanceProgress(progress, waypoint, kind, now());
      const changed = changeOrder(backend, order, request.etag, (draft) => {
        // Progress is saved inside the callback, next to the stage derived from it, so neither is
        // written unless `changeOrder` gets as far as running it.
        store.routeProgress.put(order.id, next, order.id);
        Object.assign(draft, stageOfProgress(next));
        const window = draft.waypointTimeWindows.find((entry) => entry.waypoint?.index === waypoint.index);
        if (window?.timeWindow && next.arrivedAt) {
          const { start, end } = plannedTime(draft, waypoint);
          const planned = create(TimeWindowSchema, {
            start: start && timestampFromDate(start),
            end: end && timestampFromDate(end),
          });
          const settings = store.fleetSettings.get(order.assignment?.organizationId ?? "");
          // A fleet without settings and one with a tolerance of 0 both get 15 minutes; a setting
          // of 30 gives 30.
          const tolerance = settings?.timeWindowToleranceMinutes || TOLERANCE_MINUTES;
          // An arrival is judged once: completing the stop later keeps the verdict that was
          // already there.
          window.arrival ??= evaluateArrival(next.arrivedAt, planned, tolerance);
        }
        const happening = {
          kind: HAPPENINGS[kind][waypoint.kind || WaypointKind.STOP],
          actor: byCaller(caller),
          detail: order.assignment?.driverUserId,
          waypoint,
          arrivalException: request.arrivalException,
          locationLat: location?.latitude,
          locationLng: location?.longitude,
        };
        // The status was set from the progress a few lines above, so the event that ends the route
        // reports its own stop first and then the completed order.
        return draft.status === OrderStatus.COMPLETED
          ? [happening, { kind: DispatchEventType.COMPLETED }]
          : [happening];
      });
      // `moveDriver` is given the caller, so a location sent by a dispatcher must not reach it. It
      // comes after the change, so a refused event moves nobody.
      if (location && isDriver(order, caller)) moveDriver(backend, caller, location);
      if (order.tourId) followOnTour(backend, order.tourId, order.id, waypoint, kind);
      return { order: orderFor(changed, caller), routeProgress: next };
    },

    driverRecordCashCollection: ({ orderId, etag, outcome, reportedAmount, reason }, context) => {
      const [caller, order] = drivenOrder(context, orderId);
      const changed = changeOrder(backend, order, etag, (draft) => {
        if (!draft.cashCollection?.required) throw invalid("this order is not paid in cash");
        // Once an outcome is recorded here, `assertPriceOpen` refuses further changes of the sell
        // price.
        Object.assign(draft.cashCollection, { outcome, reportedAmount, reason });
        return undefined;
      });
      return { order: orderFor(changed, caller) };
    },

    driverReleaseOrder: ({ id, etag, reason, note }, context) => {
      const [caller, order] = drivenOrder(context, id);
      const changed = changeOrder(backend, order, etag, (draft) => {
        const happenings = unassign(caller, draft);
        // The driver's note takes precedence; without one, the reason code is passed on as text.
        return happenings.map((happening) => ({ ...happening, reason: note || String(reason) }));
      });
      return { order: orderFor(changed, caller) };
    },

    driverMarkOrderNoShow: ({ id, etag, reason }, context) => {
      const [caller, order] = drivenOrder(context, id);
      if (order.trackingStage !== OrderTrackingStage.AT_PICKUP) {
        throw refusal(Code.FailedPrecondition, "ORDER_STATUS_TRANSITION", "only at the pickup");
      }
      const { stopClock } = loadingTimeOf(order, store.routeProgress.get(id), clock.now());
      // Without a stop clock there is no waiting time to prove, so that is refused too. With 30
      // free minutes the limit is 1800 seconds: 1799 is refused, 1800 is enough.
      if (!stopClock || Number(stopClock.waitingElapsedSeconds) < stopClock.freeMinutes * 60) {
        throw refusal(Code.FailedPrecondition, "ORDER_STATUS_TRANSITION", "the free waiting time is not over");
      }
      const changed = changeOrder(backend, order, etag, (draft) => {
        const kind = OrderCancellationKind.CUSTOMER_NO_SHOW;
        markCancelled(draft, clock.now(), { kind, reason, cancelledBy: CancellationParty.DRIVER });
        return [{ kind: DispatchEventType.CANCELLED, actor: byCaller(caller), reason }];
      });
      return { order: orderFor(changed, caller) };
    },

    reportOrderIssue: ({ orderId, waypoint, issueType, note, linkedConversationId }, context) => {
      const caller = callerOf(context);
      const order = findOrder(backend, caller, orderId);
      const report = { issueType, note, linkedConversationId, waypoint, reporter: reporterOf(order, caller) };
      const issue = raiseIssue(backend, order, report, byCaller(caller));
      // An issue that already names a conversation stays with it; only one without gets a support
      // case.
      if (!linkedConversationId) openSupportCase(backend, issue, caller);
      return { issue };
    },

    listOrderIssues: ({ orderId, linkedConversationId, limit }, context) => {
      const caller = callerOf(context);
      // With an order id only that order is read, after `findOrder` has checked the caller.
      // Without one, the issues of all orders that the caller owns or has booked are gathered.
      const issues = orderId
        ? store.orderIssues.list(findOrder(backend, caller, orderId).id)
        : store.orders
            .list()
            .filter((order) => isOwnOrder(order, caller) || isBookedBy(order, caller))
            .flatMap((order) => store.orderIssues.list(order.id));
      const wanted = issues.filter(
        (issue) => !linkedConversationId || issue.linkedConversationId === linkedConversationId,
      );
      const time = ({ createdAt }: OrderIssue) => (createdAt ? timestampMs(createdAt) : 0);
      // `filter` made a new array, so sorting in place doesn't disturb the list it came from.
      // Issues without a creation time count as 0 and come last, and a limit of 0 means 20.
      const latest = wanted.sort((one, other) => time(other) - time(one)).slice(0, limit || 20);
      return { issues: latest.map((issue) => issueFor(backend, issue, caller)) };
    },

    getOrderIssue: ({ orderId, issueId }, context) => {
      const caller = callerOf(context);
      const order = findOrder(backend, caller, orderId);
      // The search stays within this order's issues, so the id of another order's issue is simply
      // not found.
      const issue = store.orderIssues.list(order.id).find(({ id }) => id === issueId);
      if (!issue) throw notFound("issue");
      return { issue: issueFor(backend, issue, caller) };
    },
  };
}

/** Only whoever takes part in the chat about an issue gets to it. */
function issueFor(backend: Backend, issue: OrderIssue, caller: Caller): OrderIssue {
  const followed = followSupportCase(backend, issue);
  const chat = backend.store.conversations.get(followed.linkedConversationId);
  if (!chat || ownParticipants(chat, caller).length > 0) return followed;
  // Blanking the conversation on a clone keeps it on the issue itself, where those who take part
  // in the chat still need it.
  return Object.assign(clone(OrderIssueSchema, followed), { linkedConversationId: "" });
}

function reporterOf(order: Order, caller: Caller): OrderIssueReporter {
  if (isDriver(order, caller)) return OrderIssueReporter.DRIVER;
  // Owning the order makes the caller a customer only if it isn't of the fleet; an owner of a
  // fleet order counts as dispatcher. Someone who doesn't own it is a customer if they booked it.
  // The driver was sorted out before, whatever else applies to him.
  const isCustomer = isOwnOrder(order, caller) ? !isOfFleet(order) : isBookedBy(order, caller);
  return isCustomer ? OrderIssueReporter.CUSTOMER : OrderIssueReporter.DISPATCHER;
}

/** Drivers outside the platform report no stops: with the proof of the last delivery their order is done. */
export function finishOutsideOrder(backend: Backend, orderId: string, actor: Happening["actor"]): void {
  const order = backend.store.orders.get(orderId);
  if (!order) return;
  const now = timestampFromDate(backend.clock.now());
  let progress = backend.store.routeProgress.get(order.id) ?? startProgress(order.routeWaypoints, now);
  // Completes the stops that are left, from wherever the progress stands, all with the same time.
  // The loop ends only because `advanceProgress` moves `nextWaypoint` on with each completion.
  while (progress.nextWaypoint) {
    progress = advanceProgress(progress, progress.nextWaypoint, WaypointEventKind.COMPLETED, now);
  }
  backend.store.routeProgress.put(order.id, progress, order.id);
  // No client version stands behind this change, hence the empty etag. The stops completed above
  // get no happenings of their own, only the order as a whole does.
  changeOrder(backend, order, "", (draft) => {
    Object.assign(draft, stageOfProgress(progress));
    return [{ kind: DispatchEventType.COMPLETED, actor }];
  });
}
