/*
 * Leaves the fleet's bare address to a guard that picks the start.
 */
import { createFileRoute } from "@tanstack/react-router";
import { guardedBy, leadToFleetStart } from "../guards";

export const Route = createFileRoute("/$locale/_protected/fleet/")({ beforeLoad: guardedBy(leadToFleetStart) });
