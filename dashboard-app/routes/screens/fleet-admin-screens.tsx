import { lazy } from "react";
import type { FleetAdminScreens } from "#app/fleet-admin/workspace";

const FleetOperations = lazy(async () => ({
  default: (await import("#app/fleet-admin/operations")).FleetOperationsContent,
}));
const InternalOrdersUpsell = lazy(async () => ({
  default: (await import("#app/plans-payments/upsell")).InternalOrdersUpsellCard,
}));

/** The sections of a fleet's administration that are built. A new one adds a line here. */
export const fleetAdminScreens: FleetAdminScreens = {
  vehicles: lazy(async () => ({ default: (await import("#app/fleet/vehicles/pages")).FleetVehiclesManager })),
  telematics: lazy(async () => ({ default: (await import("#app/fleet/telematics")).FleetTelematicsSettings })),
  services: lazy(async () => ({
    default: (await import("#app/fleet-admin/services")).FleetServicesCatalog,
  })),
  "cost-profiles": lazy(async () => ({
    default: (await import("#app/fleet-admin/cost-profiles")).CarrierCostProfilesManager,
  })),
  "operations-internal-orders": ({ isLocked }) =>
    isLocked ? <InternalOrdersUpsell /> : <FleetOperations section="internal-orders" />,
  "operations-proof-of-delivery": () => <FleetOperations section="proof-of-delivery" />,
};
