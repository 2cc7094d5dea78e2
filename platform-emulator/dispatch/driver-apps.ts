import { clone, create, toJson } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { buildDriverStatesTopic } from "#sdk/gateway";
import {
  DataFreshness,
  type DriverState,
  DriverStateSchema,
  StreamDriverStatesResponseSchema,
} from "#sdk/gen/dispatch/v1/dispatch_pb";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import type { Backend } from "../backend";
import { type Point, straightDistance } from "../geo/route-length";
import { driveOn, roadPath } from "../maps/roads";

type World = Pick<Backend, "store" | "clock" | "events">;

const METERS_PER_SECOND = 13;

/** Lets the drivers' apps report every few seconds, as they do on the road. Returns the function that ends it. */
export function startDriverApps(world: World, intervalMs = 5_000): () => void {
  const timer = setInterval(() => reportAllDrivers(world, intervalMs / 1_000), intervalMs);
  return () => clearInterval(timer);
}

/** Every app that is open reports once; whoever is under way has come nearer to the next stop. */
export function reportAllDrivers({ store, clock, events }: World, seconds: number): void {
  const now = timestampFromDate(clock.now());
  const toursByDriver = new Map(store.tours.list().map((tour) => [tour.assignedDriverUserId, tour]));
  const reports = new Map<string, DriverState[]>();
  for (const held of store.driverStates.list()) {
    if (held.status === "offline") continue;
    const state = clone(DriverStateSchema, held);
    if (state.status === "busy") drive(state, toursByDriver.get(state.driverId), seconds * METERS_PER_SECOND);
    state.lastSeenAt = state.serverReceivedAt = state.updatedAt = now;
    state.presenceHealth = DataFreshness.FRESH;
    store.driverStates.put(state.driverId, state, state.organizationId);
    reports.set(state.organizationId, [...(reports.get(state.organizationId) ?? []), state]);
  }
  for (const [organizationId, states] of reports) {
    const batch = create(StreamDriverStatesResponseSchema, { states });
    events.publish(buildDriverStatesTopic(organizationId), { data: toJson(StreamDriverStatesResponseSchema, batch) });
  }
}

/** The way to each tour's next stop, begun at the last one or where the driver was. */
const ways = new WeakMap<Tour, { stopId: string; way: Point[] }>();

function drive(state: DriverState, tour: Tour | undefined, meters: number): void {
  const from = state.location;
  const next = tour?.stops.findIndex(({ stopId }) => stopId === tour.nextStopId) ?? -1;
  const to = tour?.stops[next]?.resolvedLocation;
  if (!tour || !from || !to || straightDistance(from, to) < meters) return;
  const known = ways.get(tour);
  const way =
    known?.stopId === tour.nextStopId ? known.way : roadPath([tour.stops[next - 1]?.resolvedLocation ?? from, to]);
  ways.set(tour, { stopId: tour.nextStopId, way });
  const { at, ahead } = driveOn(way, from, meters / 1_000);
  state.headingDegrees = direction(at, ahead);
  Object.assign(from, at);
}

function direction(from: Point, to: Point): number {
  const east = (to.longitude - from.longitude) * Math.cos((from.latitude * Math.PI) / 180);
  const degrees = (Math.atan2(east, to.latitude - from.latitude) * 180) / Math.PI;
  return Math.round(degrees + 360) % 360;
}
