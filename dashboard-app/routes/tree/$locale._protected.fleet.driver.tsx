/*
 * Settles which shell a fleet's driver gets before the pages load, and frames the pages to match.
 */
import { createFileRoute, Outlet } from "@tanstack/react-router";
import { FleetDriverFrame } from "#app/session";
import { guardedBy, resolveFleetShell } from "../guards";
import { useFleetDriverShell } from "../screens/use-fleet-driver-shell";

export const Route = createFileRoute("/$locale/_protected/fleet/driver")({
  beforeLoad: guardedBy(async (input) => ({ fleetDriverShell: await resolveFleetShell(input) })),
  component: FleetDriverBranch,
});

function FleetDriverBranch() {
  // In the control shell the pages stand bare, without the driver's frame; any other shell gets
  // it.
  if (useFleetDriverShell() === "control") return <Outlet />;
  return (
    <FleetDriverFrame>
      <Outlet />
    </FleetDriverFrame>
  );
}
