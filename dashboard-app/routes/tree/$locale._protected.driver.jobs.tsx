import { createFileRoute } from "@tanstack/react-router";
import { DriverJobs } from "#app/fleet/driver-jobs";

export const Route = createFileRoute("/$locale/_protected/driver/jobs")({ component: () => <DriverJobs /> });
