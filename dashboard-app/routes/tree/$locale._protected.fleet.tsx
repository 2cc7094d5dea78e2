import { createFileRoute, Outlet } from "@tanstack/react-router";
import { FleetLayout, type FleetLayoutPieces } from "#app/session";
import { guardedBy, requireFleetMembership } from "../guards";
import { useFleetDriverShell } from "../screens/use-fleet-driver-shell";

export const Route = createFileRoute("/$locale/_protected/fleet")({
  beforeLoad: guardedBy(requireFleetMembership),
  component: FleetBranch,
});

/** The agent's drawer, the panel for a new order and the first steps, as soon as their areas offer them. */
const pieces: FleetLayoutPieces = {};

function FleetBranch() {
  return (
    <FleetLayout fleetDriverShell={useFleetDriverShell()} pieces={pieces}>
      <Outlet />
    </FleetLayout>
  );
}
