/*
 * Ranks the available drivers of an organization for one order. A driver with a ready vehicle of
 * the wanted type comes before all others, however near those are; distance decides only among
 * equals.
 */
import type { DriverState } from "#sdk/gen/dispatch/v1/dispatch_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { FleetVehicle } from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { Backend } from "../backend";
import { straightDistance } from "../geo/route-length";
import { isVehicleReady } from "../vehicles/vehicle-readiness";

/** The free driver who suits an order best: first by his vehicle, then by his way to the pickup. */
export function chooseDriver(
  backend: Backend,
  organizationId: string,
  { pickup, vehicleTypeId }: Order,
): { driver: DriverState; vehicle: FleetVehicle | undefined } | undefined {
  const { store } = backend;
  const vehicles = store.fleetVehicles
    .list(organizationId)
    .filter((vehicle) => isVehicleReady(backend, vehicle, organizationId));
  // An unknown position sorts last. Number.MAX_VALUE is used because two of them subtract to 0,
  // while two infinities would give NaN and upset the sort.
  const distance = ({ location }: DriverState) =>
    location && pickup ? straightDistance(location, pickup) : Number.MAX_VALUE;
  const candidates = store.driverStates
    .list(organizationId)
    .filter(({ status }) => status === "available")
    .map((driver) => {
      // A driver without a ready vehicle stays a candidate, with vehicle undefined.
      const own = vehicles.filter(({ assignedDriverId }) => assignedDriverId === driver.driverId);
      const fitting = own.find((vehicle) => vehicle.vehicleTypeId === vehicleTypeId);
      return { driver, vehicle: fitting ?? own[0], isFit: fitting !== undefined };
    })
    .sort((a, b) => Number(b.isFit) - Number(a.isFit) || distance(a.driver) - distance(b.driver));
  return candidates[0];
}
