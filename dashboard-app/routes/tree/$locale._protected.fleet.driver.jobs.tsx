import { createFileRoute } from "@tanstack/react-router";
import { FleetDriverJobs } from "#app/fleet/driver-jobs";

export const Route = createFileRoute("/$locale/_protected/fleet/driver/jobs")({ component: FleetDriverJobs });
