import { createFileRoute } from "@tanstack/react-router";
import { guardedBy, resolveFleetShell } from "../guards";

export const Route = createFileRoute("/$locale/_protected/fleet/driver")({
  beforeLoad: guardedBy(async (input) => ({ fleetDriverShell: await resolveFleetShell(input) })),
});
