import { createFileRoute } from "@tanstack/react-router";
import { FleetDriverProfile } from "#app/fleet/driver-profile";

export const Route = createFileRoute("/$locale/_protected/fleet/driver/profile")({ component: FleetDriverProfile });
