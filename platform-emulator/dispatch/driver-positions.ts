/*
 * Keeps the stored state of a single driver current and tells the subscribers of his fleet. A
 * position report and a departure from the fleet each build a new state message and hand it to
 * saveDriverState, which stores it under the driver's id and then publishes it as a batch of one
 * on the topic of the organization named in that state.
 */
import { clone, create, toJson } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { buildDriverStatesTopic } from "#sdk/gateway";
import type { GeoPoint } from "#sdk/gen/common/v1/types_pb";
import {
  DataFreshness,
  type DriverState,
  DriverStateSchema,
  StreamDriverStatesResponseSchema,
} from "#sdk/gen/dispatch/v1/dispatch_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { fieldsOf } from "../store/fields-of";

/** Takes over where a driver is and tells his fleet. */
export function moveDriver(backend: Backend, driver: Pick<Caller, "userId" | "organizationId">, point: GeoPoint): void {
  const { store, clock } = backend;
  const now = timestampFromDate(clock.now());
  const held = store.driverStates.get(driver.userId);
  // A known driver keeps his status, and the held message stays untouched until the put. A driver
  // without a state gets one here and starts as busy.
  const state = held
    ? clone(DriverStateSchema, held)
    : create(DriverStateSchema, { driverId: driver.userId, organizationId: driver.organizationId, status: "busy" });
  state.location = point;
  state.lastSeenAt = state.serverReceivedAt = state.updatedAt = now;
  state.presenceHealth = DataFreshness.FRESH;
  saveDriverState(backend, state);
}

/** Nobody gives an order to somebody who has left the fleet. */
export function goOffline(backend: Backend, userId: string, organizationId: string): void {
  const held = backend.store.driverStates.get(userId);
  // Ends here too when no state is held. A driver whose state belongs to another fleet stays as he
  // is.
  if (held?.organizationId !== organizationId) return;
  saveDriverState(backend, create(DriverStateSchema, { ...fieldsOf(held), status: "offline" }));
}

export function saveDriverState({ store, events }: Backend, state: DriverState): void {
  store.driverStates.put(state.driverId, state, state.organizationId);
  const batch = create(StreamDriverStatesResponseSchema, { states: [state] });
  events.publish(buildDriverStatesTopic(state.organizationId), {
    data: toJson(StreamDriverStatesResponseSchema, batch),
  });
}
