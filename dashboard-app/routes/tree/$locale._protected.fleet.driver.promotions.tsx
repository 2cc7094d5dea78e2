/*
 * Shows the driver's promotions as managed by a fleet, without passing any referrals.
 */
import { createFileRoute } from "@tanstack/react-router";
import { DriverPromotionsWorkspace } from "#app/fleet/promotions";

export const Route = createFileRoute("/$locale/_protected/fleet/driver/promotions")({
  component: () => <DriverPromotionsWorkspace fleetManaged />,
});
