import type { DriverOrdersPieces, FleetOrdersPieces } from "#app/order-detail/pages";
import { createLazyClientComponent } from "#app/runtime";

/** What the orders page of a fleet takes from dispatch. */
export const fleetOrdersPieces: FleetOrdersPieces = {
  AssignDriver: createLazyClientComponent(
    async () => (await import("#app/dispatch/board/live")).LiveAssignDriverDrawer,
  ),
  Records: createLazyClientComponent(() => import("./fleet-records")),
};

const load = () => import("#app/driver-workspace/work");

/** What a driver's own page takes from his workspace. */
export const driverOrdersPieces: DriverOrdersPieces = {
  preload: load,
  Tours: createLazyClientComponent(async () => (await load()).DriverTours),
  Order: createLazyClientComponent(async () => (await load()).DriverOrderWorkspace),
  TourSheet: createLazyClientComponent(async () => (await load()).DriverTourSheet),
};
