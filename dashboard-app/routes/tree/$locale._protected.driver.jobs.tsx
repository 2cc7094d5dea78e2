/*
 * Shows the driver's jobs, without values from the address.
 */
import { createFileRoute } from "@tanstack/react-router";
import { DriverJobs } from "#app/driver-workspace/jobs";

export const Route = createFileRoute("/$locale/_protected/driver/jobs")({ component: () => <DriverJobs /> });
