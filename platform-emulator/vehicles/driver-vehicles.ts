/*
 * Finds a driver's vehicles, remembers his usual one and decides which vehicle he takes to a job.
 * The usual vehicle is a value in the store under a key for fleet and user. `fittingVehicleId`
 * brings these together: it checks the chosen or usual vehicle against the order and otherwise
 * throws a refusal whose reason and details tell what to do next.
 */
import { Code } from "@connectrpc/connect";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import type { FleetVehicle } from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { refusal } from "../rpc/refusal";
import type { Store } from "../store/store";
import { isVehicleReady } from "./vehicle-readiness";
import { typesThatReplace } from "./vehicle-service";

/**
 * With both ids in the key, a user who belongs to two fleets keeps a separate usual vehicle in
 * each.
 */
const defaultKey = ({ organizationId, userId }: Caller) => `default-vehicle/${organizationId}/${userId}`;

export const vehiclesOf = ({ fleetVehicles }: Store, { organizationId, userId }: Caller): FleetVehicle[] =>
  fleetVehicles.list(organizationId).filter(({ assignedDriverId }) => assignedDriverId === userId);

/** The vehicle that a driver usually takes. */
export const defaultVehicleId = (store: Store, caller: Caller): string =>
  String(store.values.get(defaultKey(caller)) ?? vehiclesOf(store, caller)[0]?.id ?? "");

export const setDefaultVehicle = ({ values }: Store, caller: Caller, id: string) => values.set(defaultKey(caller), id);

/**
 * The vehicle with which a driver takes a job: the chosen one, or his usual one. Refuses one that is too small or lacks
 * equipment, and names one of his that would do.
 */
export function fittingVehicleId(backend: Backend, caller: Caller, order: Order, chosenId: string): string {
  const { store } = backend;
  const types = typesThatReplace(order.vehicleTypeId);
  // Gathers the equipment of all extras; an id that occurs twice does no harm, since each is only
  // looked up in the vehicle.
  const equipment = order.extras.flatMap(({ requiredEquipmentIds }) => requiredEquipmentIds);
  const fitting = vehiclesOf(store, caller).filter(
    (vehicle) =>
      isVehicleReady(backend, vehicle, caller.organizationId) &&
      types.includes(vehicle.vehicleTypeId) &&
      equipment.every((id) => vehicle.equipmentIds.includes(id)),
  );
  // An empty choice falls back to the usual vehicle. For a driver without one this is "", which
  // matches no fitting vehicle, so a refusal follows.
  const usedId = chosenId || defaultVehicleId(store, caller);
  if (fitting.some(({ id }) => id === usedId)) return usedId;

  const required = { required_vehicle_type_id: order.vehicleTypeId };
  // The first fitting vehicle in list order is the one suggested.
  const [other] = fitting;
  if (!other) {
    throw refusal(Code.FailedPrecondition, "DRIVER_VEHICLE_UNSUITABLE", "none of your vehicles fits", required);
  }
  const tour = store.tours
    .list(caller.organizationId)
    .find((entry) => entry.assignedDriverUserId === caller.userId && entry.status === TourStatus.IN_PROGRESS);
  // During a tour in progress the driver is told to switch afterwards, else to switch now.
  const reason = tour ? "DRIVER_VEHICLE_SWITCH_AFTER_TOUR" : "DRIVER_VEHICLE_SWITCH_REQUIRED";
  throw refusal(Code.FailedPrecondition, reason, "the job needs another of your vehicles", {
    ...required,
    driver_vehicle_id: other.id,
    vehicle_type_id: other.vehicleTypeId,
    tour_driver_vehicle_id: tour?.assignedFleetVehicleId ?? "",
  });
}
