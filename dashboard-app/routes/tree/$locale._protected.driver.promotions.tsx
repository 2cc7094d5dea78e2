/*
 * Shows the driver's promotions and passes the referrals in as a ready element for the workspace
 * to place.
 */
import { createFileRoute } from "@tanstack/react-router";
import { DriverPromotionsWorkspace } from "#app/fleet/promotions";
import { DriverReferrals } from "#app/settings/referrals";

export const Route = createFileRoute("/$locale/_protected/driver/promotions")({
  component: () => <DriverPromotionsWorkspace referrals={<DriverReferrals />} />,
});
