/*
 * Checks, prices and carries out a change to the route of an order. assertRevisable and
 * assertCashStop refuse by throwing, and revisedPriceOf computes without writing. reviseRoute then
 * changes the order through changeOrder and adds to the route history; it doesn't repeat those
 * checks, so its caller has to run them first. Waypoint ids tie the old route to the new one: a
 * place equal to an old one keeps its id, and what is attached to that id moves along to the new
 * index.
 */
import { randomUUID } from "node:crypto";
import { create, equals } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError } from "@connectrpc/connect";
import type { RefusalReason } from "#sdk/errors";
import { LocationSchema, OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  type ApplyOrderRouteRevisionRequest,
  type Order,
  OrderOrigin,
  OrderRouteRevisionSchema,
  OrderStopActivitySchema,
  RouteRevisionActor,
  StopActivity,
  WaypointStatus,
} from "#sdk/gen/orders/v1/order_pb";
import { TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import type { Backend } from "../backend";
import { routeLength } from "../geo/route-length";
import { fareFor } from "../pricing/fare";
import { activeTariff } from "../pricing/fleet-quote";
import { customerFeeOf } from "../pricing/order-quote";
import { PLATFORM_TARIFF_OWNER } from "../pricing/tariff-owner";
import { refusal } from "../rpc/refusal";
import { withStopIds } from "./new-order";
import { isOfFleet } from "./order-access";
import { changeOrder, type Happening } from "./order-changes";
import { findWaypoint, isLoadingStop, isSameRoute, orderPlaces, routeWaypoints } from "./order-route";
import { startProof } from "./proof";
import { startProgress } from "./route-progress";

type Route = Pick<ApplyOrderRouteRevisionRequest, "pickup" | "stops" | "dropoff" | "stopActivities">;

/** What the customer pays for an order, and the part of it that is the platform's fee. */
type Price = { fare: bigint; fee: bigint };

const refused = (reason: RefusalReason, text: string) => refusal(Code.FailedPrecondition, reason, text);

/** How many stops, counted from the pickup, can no longer change. */
export function lockedStops({ store }: Backend, order: Order): number {
  // An order without progress has no stops here, so findLastIndex gives -1 and the count is 0.
  const stops = store.routeProgress.get(order.id)?.waypoints ?? [];
  // The last stop reached locks all before it, too. If the driver has arrived at the second of
  // three stops, the index is 1 and two stops are locked.
  const reached =
    stops.findLastIndex(({ arrivedAt, status }) => !!arrivedAt || status === WaypointStatus.COMPLETED) + 1;
  // Outside a fleet's internal orders the pickup stays fixed even before anyone has been there.
  return order.origin === OrderOrigin.FLEET_INTERNAL ? reached : Math.max(1, reached);
}

/**
 * The places in waypoint order, with the pickup at index 0. A place that the request leaves out
 * stays in the list as undefined, so the indexes don't shift.
 */
const routeOf = ({ pickup, stops, dropoff }: Pick<Route, "pickup" | "stops" | "dropoff">) => [
  pickup,
  ...stops,
  dropoff,
];

/** The ids of the stops that remain, an empty text for each new one. */
const knownWaypointIds = (order: Order, revised: Route): string[] =>
  routeOf(revised).map((place) => {
    // The whole location is compared, so another address text at the same coordinates makes a new
    // stop. No match gives index -1, and with it the empty id. The lookup relies on orderPlaces
    // and routeWaypoints having the same order.
    const index = orderPlaces(order).findIndex((known) => place && equals(LocationSchema, known, place));
    return order.routeWaypoints[index]?.waypointId ?? "";
  });

/** Refuses a route that the order cannot take any more. */
export function assertRevisable(backend: Backend, order: Order, revised: Route): void {
  // Locked places must keep their positions, not merely appear somewhere in the new route.
  const known = orderPlaces(order).slice(0, lockedStops(backend, order));
  const isKept = known.every((place, index) => {
    const proposed = routeOf(revised)[index];
    return proposed && equals(LocationSchema, place, proposed);
  });
  if (!isKept) throw new ConnectError("the driver has already been there", Code.Aborted);

  // Goods hang on waypoint ids. Without this check, followNewRoute would silently drop an
  // allocation whose stop is gone.
  const ids = knownWaypointIds(order, revised);
  if (!order.goodsAllocations.every(({ waypoint }) => ids.includes(waypoint?.waypointId ?? ""))) {
    throw refused("GOODS_ALLOCATIONS_ROUTE_CONFLICT", "goods are planned for a stop that would go");
  }
  // A completed or cancelled tour no longer holds the route.
  const tour = backend.store.tours.get(order.tourId);
  const isPlanned = tour && tour.status !== TourStatus.COMPLETED && tour.status !== TourStatus.CANCELLED;
  // The same places aren't enough for an order on a tour: a stop that turns from unloading to
  // loading is a change as well, hence loadsAsBefore below.
  const isSame = isSameRoute(order, revised);
  // What is on board can't be taken off the tour by hand any more: it leaves it with its new places.
  const leaves = order.status === OrderStatus.IN_TRANSIT && !isSame;
  // The tour has stops of its own, which would still lead to the old places.
  if (isPlanned && !leaves && !(isSame && loadsAsBefore(order, revised))) {
    throw refused("ORDER_ROUTE_LOCKED_BY_TOUR", "the order is on a tour");
  }
}

/**
 * Compares only the stops between pickup and dropoff. Stops are matched by index, which works
 * because the caller asks only when the places are the same.
 */
const loadsAsBefore = (order: Order, { stopActivities }: Route) =>
  order.routeWaypoints.slice(1, -1).every((waypoint) => {
    // The index counts from the pickup, so the first stop in between is 1. A stop for which no
    // activity is sent counts as one without loading.
    const wanted = stopActivities.find(({ waypointIndex }) => waypointIndex === waypoint.index)?.activity;
    return isLoadingStop(order, waypoint) === (wanted === StopActivity.LOAD);
  });

/** The place where the driver takes the cash has to be named, and stays once he has been there. */
export function assertCashStop({ cashCollection }: Order, wanted: number | undefined, locked: number): void {
  if (!cashCollection?.required) return;
  if (wanted === undefined) {
    throw refusal(Code.InvalidArgument, "CASH_COLLECTION_STOP_REQUIRED", "say where the cash is taken");
  }
  // If no stop is set yet, the wanted one counts as the current one and there is no move to
  // refuse.
  const current = cashCollection.waypoint?.index ?? wanted;
  // Neither the old nor the new stop may be locked. With two stops locked, a move from 3 to 1 is
  // refused, and so is one from 1 to 3.
  if (wanted !== current && Math.min(wanted, current) < locked) {
    throw refused("CASH_COLLECTION_STOP_LOCKED", "the driver has already been there");
  }
}

/**
 * The price for the new route: what the tariff says for it on top of the old route, or the agreed price as it is. On the
 * marketplace, the customer's fee changes with it.
 */
export function revisedPriceOf(backend: Backend, order: Order, revised: Route): Price {
  const fare = order.fareTotal?.amountCents ?? 0n;
  const fee = order.pricingSnapshot?.customerFee?.amountCents ?? 0n;
  // A fleet order priced in any way other than by the fleet's tariff keeps its price, however long
  // the new route is.
  if (isOfFleet(order) && order.pricingSnapshot?.internalPriceSource !== "fleet_tariff") return { fare, fee };
  const tariff = isOfFleet(order)
    ? activeTariff(backend, order.organizationId, order.vehicleTypeId)
    : backend.store.fleetTariffs.get(`${PLATFORM_TARIFF_OWNER}/${order.vehicleTypeId}`);
  if (!tariff) return { fare, fee };
  // Only the difference between the two tariff fares is added, so an agreed price keeps its
  // distance from the tariff. Agreed 10,000, tariff 9,000 before and 12,000 after: the new fare is
  // 13,000.
  const before = fareFor(tariff, routeLength(orderPlaces(order)).distanceMeters).cents;
  const places = routeOf(revised).filter((place) => place !== undefined);
  const after = fareFor(tariff, routeLength(places).distanceMeters).cents;
  // The fee's growth goes into both sums, because the fare contains the fee. If it grows by 300 in
  // the example above, the customer pays 13,300.
  const moreFee = isOfFleet(order) ? 0n : customerFeeOf(after) - customerFeeOf(before);
  return { fare: fare - before + after + moreFee, fee: fee + moreFee };
}

/** The customer owes another sum. */
export function addToFare({ fareTotal }: Order, cents: bigint): void {
  // A negative sum lowers the fare. An order without a fare stays without one.
  if (fareTotal) fareTotal.amountCents += cents;
}

/**
 * The etag stays in, because reviseRoute hands it to changeOrder.
 */
export type RouteRevision = Omit<ApplyOrderRouteRevisionRequest, "$typeName" | "$unknown" | "requestId" | "previewId">;

/** Gives an order its new route and price, and files both in its history. */
export function reviseRoute(
  backend: Backend,
  order: Order,
  revision: RouteRevision,
  price: Price,
  { actor, also }: { actor: Happening["actor"]; also?: (draft: Order) => void },
): Order {
  const { store, clock } = backend;
  const changed = changeOrder(backend, order, revision.etag, (draft) => {
    const { pickup, stops, dropoff } = revision;
    Object.assign(draft, { pickup, stops, dropoff });
    // The ids are looked up in the order, not in the draft, whose places are already the new ones.
    const knownIds = knownWaypointIds(order, revision);
    draft.routeWaypoints = routeWaypoints(`${order.id}-r${order.etag}`, stops.length, knownIds);
    // Activities and the cash stop point to waypoints of the new route, so they can only be set
    // once routeWaypoints has been replaced.
    draft.stopActivities = revision.stopActivities.map(({ waypointIndex, activity }) =>
      create(OrderStopActivitySchema, { waypoint: draft.routeWaypoints[waypointIndex], activity }),
    );
    if (draft.cashCollection) {
      draft.cashCollection.waypoint = findWaypoint(draft, revision.cashCollectionWaypoint);
    }
    // Adds the difference from the old fare, which brings the draft to exactly price.fare.
    addToFare(draft, price.fare - (order.fareTotal?.amountCents ?? 0n));
    const fee = draft.pricingSnapshot?.customerFee;
    if (fee) fee.amountCents = price.fee;
    // Needs the new waypoints in the draft. The caller's own change comes after it and sees the
    // finished route.
    followNewRoute(backend, draft, revision);
    also?.(draft);
    return [{ kind: DispatchEventType.ROUTE_REVISED, actor }];
  });
  // The history begins with the route as it was ordered.
  if (store.routeRevisions.list(order.id).length === 0) record(order, false);
  // On the first revision this is entry 2, after the original route as entry 1. The driver has to
  // acknowledge it only if the order had one assigned.
  record(changed, !!order.assignment, revision);
  return changed;

  function record(
    { id: orderId, routeWaypoints }: Order,
    driverAckRequired: boolean,
    by?: Pick<RouteRevision, "actor" | "reason">,
  ): void {
    // The number is one more than the entries the order has so far. An actor that is missing or
    // left at its zero value is filed as the dispatcher.
    const entry = create(OrderRouteRevisionSchema, {
      id: randomUUID(),
      revision: store.routeRevisions.list(orderId).length + 1,
      actor: by?.actor || RouteRevisionActor.DISPATCHER,
      reason: by?.reason,
      totalWaypoints: routeWaypoints.length,
      driverAckRequired,
      createdAt: timestampFromDate(clock.now()),
    });
    // The order id goes along so that list(orderId) finds the entry, which the numbering depends
    // on.
    store.routeRevisions.put(entry.id, entry, orderId);
  }
}

/** What was known of the old stops stays with those that remain. */
function followNewRoute(backend: Backend, draft: Order, { crmStopContexts }: RouteRevision): void {
  const { store, clock } = backend;
  // Carries entries over by waypoint id and drops those whose stop is gone. Some entries hold a
  // whole waypoint and others an id with an index, so whichever form an entry has is renewed. When
  // a stop is put in before the dropoff, an entry for the dropoff goes from index 1 to 2.
  const stays = <Entry extends { waypointId?: string; waypoint?: { waypointId: string } }>(entries: Entry[]) =>
    entries.flatMap((entry) => {
      const waypoint = findWaypoint(draft, { waypointId: entry.waypointId ?? entry.waypoint?.waypointId });
      return waypoint ? [{ ...entry, ...(entry.waypoint ? { waypoint } : { waypointIndex: waypoint.index }) }] : [];
    });
  draft.waypointDetails = stays(draft.waypointDetails);
  draft.waypointTimeWindows = stays(draft.waypointTimeWindows);
  draft.goodsAllocations = stays(draft.goodsAllocations);
  if (draft.crmContext) {
    // A context sent with the revision wins over the one already known for the same stop; the rest
    // are kept.
    const named = withStopIds(crmStopContexts, (index) => draft.routeWaypoints[index]);
    const others = stays(draft.crmContext.stopContexts).filter(
      ({ waypointId }) => !named.some((context) => context.waypointId === waypointId),
    );
    draft.crmContext.stopContexts = [...named, ...others];
  }
  const known = store.routeProgress.get(draft.id);
  // Built anew for the new list of stops, then filled with what had already happened at the ones
  // that remain.
  const progress = startProgress(draft.routeWaypoints, timestampFromDate(clock.now()));
  for (const stop of progress.waypoints) {
    const former = known?.waypoints.find(({ waypoint }) => waypoint?.waypointId === stop.waypoint?.waypointId);
    // The new waypoint is put back on top, as the former one may carry an outdated index.
    if (former) Object.assign(stop, { ...former, waypoint: stop.waypoint });
  }
  // startProgress named the first stop as next, which is wrong once that stop is completed.
  progress.nextWaypoint = progress.waypoints.find(({ status }) => status === WaypointStatus.OPEN)?.waypoint;
  // These can be taken over as they are: stops already reached are locked and so keep their index.
  progress.lastCompletedWaypoint = known?.lastCompletedWaypoint;
  progress.lastArrivedWaypoint = known?.lastArrivedWaypoint;
  store.routeProgress.put(draft.id, progress);
  startProof(backend, draft, draft.proofOfDelivery?.policy);
}
