import { lazy } from "react";
import type { FleetAdminScreens } from "#app/fleet-admin/workspace";

/** The sections of a fleet's administration that are built. A new one adds a line here. */
export const fleetAdminScreens: FleetAdminScreens = {
  team: lazy(async () => ({ default: (await import("#app/fleet-admin/team")).FleetTeamMembers })),
  drivers: lazy(async () => ({ default: (await import("#app/fleet/roster")).DriversRoster })),
  vehicles: lazy(async () => ({ default: (await import("#app/fleet/vehicles/pages")).FleetVehiclesManager })),
  requests: lazy(async () => ({ default: (await import("#app/fleet/find-drivers")).JoinRequestsManager })),
  telematics: lazy(async () => ({ default: (await import("#app/fleet/telematics")).FleetTelematicsSettings })),
};
