import { clone, create, toJson } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { buildDriverStatesTopic } from "#sdk/gateway";
import {
  DataFreshness,
  type DriverState,
  DriverStateSchema,
  StreamDriverStatesResponseSchema,
} from "#sdk/gen/dispatch/v1/dispatch_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { type Point, straightDistance } from "../geo/route-length";
import { driveOn, roadPath } from "../maps/roads";
import { publishPosition } from "../orders/order-changes";
import { isTracked, type StopAhead, stopsAhead } from "../orders/tracked-driver";

type World = Pick<Backend, "store" | "clock" | "events" | "accounts">;

const METERS_PER_SECOND = 13;
/** Where a driver first shows up: so much of the way to his stop lies behind him. */
const FIRST_SHARE = 0.3;
/** A phone never finds quite the same place. */
const TREMOR_DEGREES = 1e-6;

/** Lets the drivers' apps report every few seconds, as they do on the road. Returns the function that ends it. */
export function startDriverApps(world: World, intervalMs = 5_000): () => void {
  const timer = setInterval(() => reportAllDrivers(world, intervalMs / 1_000), intervalMs);
  return () => clearInterval(timer);
}

/** Every app that is open reports once; whoever is under way has come nearer to the next stop. */
export function reportAllDrivers(world: World, seconds: number): void {
  const { store, clock, events } = world;
  const now = timestampFromDate(clock.now());
  const begun = store.orders.list().filter(isTracked);
  for (const order of begun) showUp(world, order);
  const reports = new Map<string, DriverState[]>();
  for (const held of store.driverStates.list()) {
    const [next] = stopsAhead(store, held.driverId, begun);
    if (held.status === "offline" && !next) continue;
    const state = clone(DriverStateSchema, held);
    if (next) drive(state, next, seconds * METERS_PER_SECOND);
    state.lastSeenAt = state.serverReceivedAt = state.updatedAt = now;
    state.presenceHealth = DataFreshness.FRESH;
    store.driverStates.put(state.driverId, state, state.organizationId);
    reports.set(state.organizationId, [...(reports.get(state.organizationId) ?? []), state]);
  }
  for (const [organizationId, states] of reports) {
    const batch = create(StreamDriverStatesResponseSchema, { states });
    events.publish(buildDriverStatesTopic(organizationId), { data: toJson(StreamDriverStatesResponseSchema, batch) });
  }
  for (const order of begun) publishPosition(world, order, begun);
}

/** Whoever has begun an order has his app open, also if no fleet knows him yet. */
function showUp({ store }: World, { assignment, pickup, dropoff }: Order): void {
  const { driverUserId: driverId = "", organizationId = "" } = assignment ?? {};
  if (!driverId || store.driverStates.get(driverId) || !pickup || !dropoff) return;
  const [next] = stopsAhead(store, driverId);
  const to = next?.place ?? pickup;
  const from = next?.from ?? dropoff;
  const location = {
    latitude: from.latitude + (to.latitude - from.latitude) * FIRST_SHARE,
    longitude: from.longitude + (to.longitude - from.longitude) * FIRST_SHARE,
  };
  const state = create(DriverStateSchema, { driverId, organizationId, status: "busy", location });
  store.driverStates.put(driverId, state, organizationId);
}

/** The way to an order's next stop, begun at the last one or where the driver was. */
const ways = new WeakMap<Order, { waypointIndex: number; way: Point[] }>();

function drive(state: DriverState, { order, waypointIndex, place: to, from: last }: StopAhead, meters: number): void {
  const from = state.location;
  if (!from) return;
  if (straightDistance(from, to) < meters) {
    from.latitude += (Math.random() - 0.5) * TREMOR_DEGREES;
    return;
  }
  const known = ways.get(order);
  const way = known?.waypointIndex === waypointIndex ? known.way : roadPath([last ?? from, to]);
  ways.set(order, { waypointIndex, way });
  const { at, ahead } = driveOn(way, from, meters / 1_000);
  state.headingDegrees = direction(at, ahead);
  Object.assign(from, at);
}

function direction(from: Point, to: Point): number {
  const east = (to.longitude - from.longitude) * Math.cos((from.latitude * Math.PI) / 180);
  const degrees = (Math.atan2(east, to.latitude - from.latitude) * 180) / Math.PI;
  return Math.round(degrees + 360) % 360;
}
