import { clone, create, type JsonObject, type JsonValue, type MessageInitShape, toJson } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { buildDispatchQueueTopic, buildFleetInternalOrdersTopic, buildOrderTopic } from "#sdk/gateway";
import { type OrderActivityEvent, OrderActivityEventSchema } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { type Order, OrderLiveUpdateSchema, OrderSchema, OrderVisibility } from "#sdk/gen/orders/v1/order_pb";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { createWantedNotes } from "../consignments/notes";
import { assertCurrent, notFound } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";
import { canSeeOrder, carrierIds, isOfFleet } from "./order-access";
import { followChange } from "./order-consequences";
import { startProgress } from "./route-progress";
import { trackingSnapshot } from "./tracking";

/** An entry in the history of an order; time and order are filled in. Without a kind, it only names who makes the change. */
export type Happening = MessageInitShape<typeof OrderActivityEventSchema>;

export function findOrder({ store }: Backend, caller: Caller, id: string): Order {
  const order = store.orders.get(id);
  if (!order || !canSeeOrder(order, caller)) throw notFound("order");
  return order;
}

/** Files a new order and tells everyone who follows. */
export function addOrder(backend: Backend, order: Order, ...happenings: Happening[]): Order {
  const { store, clock } = backend;
  order.updatedAt = timestampFromDate(clock.now());
  order.etag = "1";
  store.routeProgress.put(order.id, startProgress(order.routeWaypoints, order.updatedAt), order.id);
  store.orders.put(order.id, order, order.organizationId);
  createWantedNotes(backend, order);
  for (const happening of happenings) recordHappening(backend, order.id, happening);
  publishOrder(backend, order);
  return order;
}

/**
 * The one way in which an order changes: for the state that the caller knows, with a new etag, a history and an event.
 * The change works on a copy, so that a refusal half-way changes nothing. What follows for others is in
 * `order-consequences.ts`. A tour that changes its own orders hands in its new state.
 */
export function changeOrder(
  backend: Backend,
  order: Order,
  etag: string,
  change: (draft: Order) => Happening[] | undefined,
  tour?: Tour,
): Order {
  assertCurrent(etag, order.etag, "the order");
  const draft = clone(OrderSchema, order);
  const happenings = change(draft) ?? [];
  followChange(backend, order, draft, happenings.find(({ actor }) => actor)?.actor, tour);
  draft.etag = String(Number(order.etag) + 1);
  draft.updatedAt = timestampFromDate(backend.clock.now());
  backend.store.orders.put(draft.id, draft, draft.organizationId);
  for (const happening of happenings) if (happening.kind) recordHappening(backend, draft.id, happening);
  publishOrder(backend, draft);
  publishLoss(backend, order, followersOf(draft));
  return draft;
}

/** Takes back an order as if it had never been there. */
export function removeOrder(backend: Backend, order: Order): void {
  backend.store.orders.delete(order.id);
  publishLoss(backend, order);
}

export function recordHappening({ store, clock }: Backend, orderId: string, happening: Happening): OrderActivityEvent {
  const event = create(OrderActivityEventSchema, { occurredAt: timestampFromDate(clock.now()), ...happening });
  return store.orderEvents.put(`${orderId}/${store.orderEvents.list(orderId).length + 1}`, event, orderId);
}

export const byCaller = ({ userId, name }: Pick<Caller, "userId" | "name">) => ({ id: userId, label: name });

type Followed = Pick<Backend, "store" | "accounts" | "events">;

/** What those who follow an order hear: where it stands, and where its driver is. */
function liveUpdate(backend: Followed, order: Order, begun?: Order[]) {
  const { driverLocationUpdatedAt, ...snapshot } = trackingSnapshot(backend, order, begun);
  const update = create(OrderLiveUpdateSchema, {
    ...fieldsOf(snapshot),
    orderRevision: order.etag,
    driverLocationRecordedAt: driverLocationUpdatedAt,
  });
  return { data: withWaypointIndexes(toJson(OrderLiveUpdateSchema, update)) };
}

/** Its customer and its carriers; guests have no organization. */
const followersOf = (order: Order) =>
  new Set([order.organizationId, ...carrierIds(order)].filter((organizationId) => organizationId));

/** Pushes where the driver of an order is. Lists have nothing to read anew for that. */
export function publishPosition(backend: Followed, order: Order, begun: Order[]): void {
  const payload = liveUpdate(backend, order, begun);
  for (const organizationId of followersOf(order)) {
    backend.events.publish(buildOrderTopic(organizationId, order.id), payload);
  }
}

/** Pushes where an order stands to its customer and its carriers. */
export function publishOrder(backend: Backend, order: Order): void {
  const { events, accounts } = backend;
  const payload = liveUpdate(backend, order);
  // Every carrier's board shows what is on the marketplace, and what no longer is; it reads the rest itself.
  const isPublic = order.visibility === OrderVisibility.MARKETPLACE;
  for (const { id, type } of isPublic ? accounts.organization : []) {
    const isCarrier = type === "fleet" || type === "driver";
    if (isCarrier) events.publish(buildDispatchQueueTopic(String(id)), { orderId: order.id });
  }
  for (const organizationId of followersOf(order)) {
    events.publish(buildOrderTopic(organizationId, order.id), payload);
    if (!isPublic) events.publish(buildDispatchQueueTopic(organizationId), payload);
    if (isOfFleet(order)) {
      events.publish(buildFleetInternalOrdersTopic(organizationId), payload);
    }
  }
}

/** Whoever no longer has an order hears that it and his lists have changed, and nothing more of it. */
function publishLoss({ events, clock }: Backend, before: Order, followers = new Set<string>()): void {
  for (const organizationId of followersOf(before)) {
    if (followers.has(organizationId)) continue;
    const update = { orderId: before.id, updatedAt: clock.now().toISOString() };
    events.publish(buildOrderTopic(organizationId, before.id), { data: update });
    events.publish(buildDispatchQueueTopic(organizationId), { orderId: before.id });
    events.publish(buildFleetInternalOrdersTopic(organizationId), { orderId: before.id });
  }
}

/** JSON leaves out zeros, but readers tell a waypoint by its index, and that of the pickup is 0. */
function withWaypointIndexes(value: JsonValue): JsonValue {
  if (Array.isArray(value)) return value.map(withWaypointIndexes);
  if (typeof value !== "object" || value === null) return value;
  const entries = Object.entries(value).map(([key, entry]) => [key, withWaypointIndexes(entry)]);
  const record = Object.fromEntries(entries) as JsonObject;
  return "waypointId" in record ? { index: 0, ...record } : record;
}
