import { createLazyClientComponent } from "#app/runtime";

/** Most dispatchers begin with the map. */
export const FleetScheduler = createLazyClientComponent(() => import("./pages/fleet-scheduler-workspace"));
