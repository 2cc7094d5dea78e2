/*
 * Shows the fleet driver's profile and passes the banner proof link in as its vehicle task.
 */
import { createFileRoute } from "@tanstack/react-router";
import { FleetDriverProfile } from "#app/fleet/driver-profile";
import { BannerProofLink } from "#app/fleet/promotions";

export const Route = createFileRoute("/$locale/_protected/fleet/driver/profile")({
  component: () => <FleetDriverProfile vehicleTask={<BannerProofLink />} />,
});
