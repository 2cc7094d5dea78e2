/*
 * Gives the plans an address, without a component or guard of its own.
 */
import { createFileRoute } from "@tanstack/react-router";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/billing/plans")({});
