/*
 * Chooses a driver for an order from the stored states and ready vehicles of one fleet. The
 * available drivers are sorted, and the assignment takes the first of them or is refused when
 * there is none.
 */
import { create } from "@bufbuild/protobuf";
import { Code } from "@connectrpc/connect";
import { type Order, type OrderAssignment, OrderAssignmentSchema } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { straightDistance } from "../geo/route-length";
import { refusal } from "../rpc/refusal";
import { isVehicleReady } from "../vehicles/vehicle-readiness";

/** The free drivers of a fleet, who suits an order best first: by his vehicle, then by his way to the pickup. */
export function rankDrivers(backend: Backend, organizationId: string, { pickup, vehicleTypeId }: Order) {
  const { store } = backend;
  const vehicles = store.fleetVehicles
    .list(organizationId)
    .filter((vehicle) => isVehicleReady(backend, vehicle, organizationId));
  return store.driverStates
    .list(organizationId)
    .filter(({ status }) => status === "available")
    .map((driver) => {
      const own = vehicles.filter(({ assignedDriverId }) => assignedDriverId === driver.driverId);
      const fitting = own.find((vehicle) => vehicle.vehicleTypeId === vehicleTypeId);
      // An unknown position or pickup counts as infinitely far. Two such drivers compare as NaN,
      // which sort treats as equal.
      const meters = driver.location && pickup ? straightDistance(driver.location, pickup) : Number.POSITIVE_INFINITY;
      return { driver, vehicle: fitting ?? own[0], isFit: fitting !== undefined, meters };
    })
    .sort((a, b) => Number(b.isFit) - Number(a.isFit) || a.meters - b.meters);
}

/** The free driver who suits an order best, with his vehicle. */
export function bestAssignment(backend: Backend, organizationId: string, order: Order): OrderAssignment {
  const [best] = rankDrivers(backend, organizationId, order);
  if (!best) throw refusal(Code.FailedPrecondition, "NO_DRIVERS_AVAILABLE", "NO_DRIVERS_AVAILABLE");
  const { driver, vehicle } = best;
  // A driver without a ready vehicle can still be first; the assignment then names no vehicle.
  return create(OrderAssignmentSchema, { driverUserId: driver.driverId, fleetVehicleId: vehicle?.id });
}
