/*
 * Shows the administration of the fleet and supplies its screens and upsells from one place
 * outside the administration's own module.
 */
import { createFileRoute } from "@tanstack/react-router";
import { FleetAdministrationPage } from "#app/fleet-admin/workspace";
import { fleetAdminScreens, fleetAdminUpsells } from "../screens/fleet-admin-screens";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/fleet")({
  component: () => <FleetAdministrationPage screens={fleetAdminScreens} upsells={fleetAdminUpsells} />,
});
