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

function drive(state: DriverState, tour: Tour | undefined, meters: number): void {
  const from = state.location;
  const to = tour?.stops.find(({ stopId }) => stopId === tour.nextStopId)?.resolvedLocation;
  const distance = from && to ? straightDistance(from, to) : 0;
  if (!from || !to || distance < meters) return;
  const share = meters / distance;
  state.headingDegrees = direction(from, to);
  from.latitude += (to.latitude - from.latitude) * share;
  from.longitude += (to.longitude - from.longitude) * share;
}

function direction(from: Point, to: Point): number {
  const east = (to.longitude - from.longitude) * Math.cos((from.latitude * Math.PI) / 180);
  const degrees = (Math.atan2(east, to.latitude - from.latitude) * 180) / Math.PI;
  return Math.round(degrees + 360) % 360;
}
