/*
 * Puts the jobs of a fleet's driver at their address.
 */
import { createFileRoute } from "@tanstack/react-router";
import { FleetDriverJobs } from "#app/driver-workspace/jobs";

export const Route = createFileRoute("/$locale/_protected/fleet/driver/jobs")({ component: FleetDriverJobs });
