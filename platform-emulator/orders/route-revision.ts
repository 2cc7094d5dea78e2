import { randomUUID } from "node:crypto";
import { create, equals } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import { LocationSchema } from "#sdk/gen/common/v1/types_pb";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  type Order,
  OrderOrigin,
  OrderRouteRevisionSchema,
  type OrderService,
  OrderStopActivitySchema,
  type PreviewOrderRouteRevisionRequest,
  RouteRevisionActor,
  WaypointStatus,
} from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { routeLength } from "../geo/route-length";
import { fareFor } from "../pricing/fare";
import { activeTariff } from "../pricing/fleet-quote";
import { customerFeeOf } from "../pricing/order-quote";
import { PLATFORM_TARIFF_OWNER } from "../pricing/tariff-owner";
import { assertCurrent, refusal } from "../rpc/refusal";
import { orderFor } from "./order-access";
import { byCaller, changeOrder } from "./order-changes";
import { findWaypoint, orderPlaces, routeWaypoints } from "./order-route";
import { ownOpenOrder } from "./own-order";
import { startProof } from "./proof";
import { startProgress } from "./route-progress";

type RouteInput = Pick<PreviewOrderRouteRevisionRequest, "pickup" | "stops" | "dropoff">;

/** A new route for an order under way: priced first, then applied. */
export function routeRevisionMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  const { store, clock } = backend;

  return {
    previewOrderRouteRevision: (request, context) => {
      const [, order] = ownOpenOrder(backend, context, request.orderId);
      assertCurrent(request.etag, order.etag, "the order");
      const locked = lockedStops(backend, order);
      assertLockedStopsStay(order, request, locked);
      assertGoodsKeepTheirStops(order, request);
      const { fare: revisedFare, fee } = revisedPriceOf(backend, order, request);
      const current = order.fareTotal?.amountCents ?? 0n;
      const money = (amountCents: bigint) => ({ amountCents, currency: order.fareTotal?.currency || "EUR" });
      const previewId = randomUUID();
      store.values.set(`route-preview/${previewId}`, { fareCents: String(revisedFare), feeCents: String(fee) });
      return {
        preview: {
          previewId,
          routeChanged: !isSameRoute(order, request),
          currentTotalWaypoints: order.routeWaypoints.length,
          proposedTotalWaypoints: request.stops.length + 2,
          lockedThroughWaypointIndex: locked - 1,
          driverAckRequired: !!order.assignment,
          paymentAdjustmentRequired: revisedFare !== current && order.origin !== OrderOrigin.FLEET_INTERNAL,
          currentFareTotal: money(current),
          revisedFareTotal: money(revisedFare),
          fareDelta: money(revisedFare - current),
        },
      };
    },

    applyOrderRouteRevision: (request, context) => {
      const [caller, order] = ownOpenOrder(backend, context, request.orderId);
      const preview = store.values.get(`route-preview/${request.previewId}`) as
        | { fareCents: string; feeCents: string }
        | undefined;
      if (!preview) throw refusal(Code.FailedPrecondition, "ROUTE_PREVIEW_EXPIRED", "ask for a new preview");
      const locked = lockedStops(backend, order);
      assertLockedStopsStay(order, request, locked);
      assertGoodsKeepTheirStops(order, request);
      assertCashStop(order, request.cashCollectionWaypoint?.index, locked);
      const changed = changeOrder(backend, order, request.etag, (draft) => {
        const { pickup, stops, dropoff } = request;
        Object.assign(draft, { pickup, stops, dropoff });
        draft.routeWaypoints = routeWaypoints(
          `${order.id}-r${order.etag}`,
          stops.length,
          knownWaypointIds(order, request),
        );
        draft.stopActivities = request.stopActivities.map(({ waypointIndex, activity }) =>
          create(OrderStopActivitySchema, { waypoint: draft.routeWaypoints[waypointIndex], activity }),
        );
        if (draft.cashCollection) {
          draft.cashCollection.waypoint = findWaypoint(draft, request.cashCollectionWaypoint);
        }
        if (draft.fareTotal) draft.fareTotal.amountCents = BigInt(preview.fareCents);
        const fee = draft.pricingSnapshot?.customerFee;
        if (fee) fee.amountCents = BigInt(preview.feeCents);
        followNewRoute(backend, draft);
        return [{ kind: DispatchEventType.ROUTE_REVISED, actor: byCaller(caller) }];
      });
      // The history begins with the route as it was ordered.
      if (store.routeRevisions.list(order.id).length === 0) recordRevision(order, { driverAckRequired: false });
      recordRevision(changed, { ...request, driverAckRequired: !!order.assignment });
      return { order: orderFor(changed, caller) };
    },
  };

  type Change = Partial<Pick<PreviewOrderRouteRevisionRequest, "actor" | "reason">> & { driverAckRequired: boolean };

  function recordRevision(order: Order, { actor, reason = "", driverAckRequired }: Change): void {
    const revision = create(OrderRouteRevisionSchema, {
      id: randomUUID(),
      revision: store.routeRevisions.list(order.id).length + 1,
      actor: actor || RouteRevisionActor.DISPATCHER,
      reason,
      totalWaypoints: order.routeWaypoints.length,
      driverAckRequired,
      createdAt: timestampFromDate(clock.now()),
    });
    store.routeRevisions.put(revision.id, revision, order.id);
  }
}

/** How many stops, counted from the pickup, can no longer change. */
function lockedStops({ store }: Backend, order: Order): number {
  const stops = store.routeProgress.get(order.id)?.waypoints ?? [];
  const reached =
    stops.findLastIndex(({ arrivedAt, status }) => !!arrivedAt || status === WaypointStatus.COMPLETED) + 1;
  return order.origin === OrderOrigin.FLEET_INTERNAL ? reached : Math.max(1, reached);
}

const routeOf = ({ pickup, stops, dropoff }: RouteInput) => [pickup, ...stops, dropoff];

/** The ids of the stops that remain, an empty text for each new one. */
const knownWaypointIds = (order: Order, revised: RouteInput): string[] =>
  routeOf(revised).map((place) => {
    const index = orderPlaces(order).findIndex((known) => place && equals(LocationSchema, known, place));
    return order.routeWaypoints[index]?.waypointId ?? "";
  });

function assertGoodsKeepTheirStops(order: Order, revised: RouteInput): void {
  const known = knownWaypointIds(order, revised);
  if (order.goodsAllocations.every(({ waypoint }) => known.includes(waypoint?.waypointId ?? ""))) return;
  const reason = "GOODS_ALLOCATIONS_ROUTE_CONFLICT";
  throw refusal(Code.FailedPrecondition, reason, "goods are planned for a stop that would go");
}

/** The place where the driver takes the cash has to be named, and stays once he has been there. */
function assertCashStop({ cashCollection }: Order, wanted: number | undefined, locked: number): void {
  if (!cashCollection?.required) return;
  if (wanted === undefined) {
    throw refusal(Code.InvalidArgument, "CASH_COLLECTION_STOP_REQUIRED", "say where the cash is taken");
  }
  const current = cashCollection.waypoint?.index ?? wanted;
  if (wanted !== current && Math.min(wanted, current) < locked) {
    throw refusal(Code.FailedPrecondition, "CASH_COLLECTION_STOP_LOCKED", "the driver has already been there");
  }
}

const isSameRoute = (order: Order, revised: RouteInput) =>
  order.routeWaypoints.length === revised.stops.length + 2 &&
  routeOf(revised).every((place, index) => place && equals(LocationSchema, place, orderPlaces(order)[index] ?? place));

function assertLockedStopsStay(order: Order, revised: RouteInput, locked: number): void {
  const known = orderPlaces(order).slice(0, locked);
  const isKept = known.every((place, index) => {
    const proposed = routeOf(revised)[index];
    return proposed && equals(LocationSchema, place, proposed);
  });
  if (!isKept) throw refusal(Code.FailedPrecondition, "ROUTE_STOP_LOCKED", "the driver has already been there");
}

/**
 * The price for the new route: what the tariff says for it on top of the old route, or the agreed price as it is. On the
 * marketplace, the customer's fee changes with it.
 */
function revisedPriceOf(backend: Backend, order: Order, revised: RouteInput): { fare: bigint; fee: bigint } {
  const fare = order.fareTotal?.amountCents ?? 0n;
  const fee = order.pricingSnapshot?.customerFee?.amountCents ?? 0n;
  const isInternal = order.origin === OrderOrigin.FLEET_INTERNAL;
  if (isInternal && order.pricingSnapshot?.internalPriceSource !== "fleet_tariff") return { fare, fee };
  const tariff = isInternal
    ? activeTariff(backend, order.organizationId, order.vehicleTypeId)
    : backend.store.fleetTariffs.get(`${PLATFORM_TARIFF_OWNER}/${order.vehicleTypeId}`);
  if (!tariff) return { fare, fee };
  const before = fareFor(tariff, routeLength(orderPlaces(order)).distanceMeters).cents;
  const places = routeOf(revised).filter((place) => place !== undefined);
  const after = fareFor(tariff, routeLength(places).distanceMeters).cents;
  const moreFee = isInternal ? 0n : customerFeeOf(after) - customerFeeOf(before);
  return { fare: fare - before + after + moreFee, fee: fee + moreFee };
}

/** What was known of the old stops stays with those that remain. */
function followNewRoute(backend: Backend, draft: Order): void {
  const { store, clock } = backend;
  const stays = <Entry extends { waypointId?: string; waypoint?: { waypointId: string } }>(entries: Entry[]) =>
    entries.flatMap((entry) => {
      const waypoint = findWaypoint(draft, { waypointId: entry.waypointId ?? entry.waypoint?.waypointId });
      return waypoint ? [{ ...entry, ...(entry.waypoint ? { waypoint } : { waypointIndex: waypoint.index }) }] : [];
    });
  draft.waypointDetails = stays(draft.waypointDetails);
  draft.waypointTimeWindows = stays(draft.waypointTimeWindows);
  draft.goodsAllocations = stays(draft.goodsAllocations);
  const known = store.routeProgress.get(draft.id);
  const progress = startProgress(draft.routeWaypoints, timestampFromDate(clock.now()));
  for (const stop of progress.waypoints) {
    const former = known?.waypoints.find(({ waypoint }) => waypoint?.waypointId === stop.waypoint?.waypointId);
    if (former) Object.assign(stop, { ...former, waypoint: stop.waypoint });
  }
  progress.nextWaypoint = progress.waypoints.find(({ status }) => status === WaypointStatus.OPEN)?.waypoint;
  progress.lastCompletedWaypoint = known?.lastCompletedWaypoint;
  progress.lastArrivedWaypoint = known?.lastArrivedWaypoint;
  store.routeProgress.put(draft.id, progress);
  startProof(backend, draft, draft.proofOfDelivery?.policy);
}
