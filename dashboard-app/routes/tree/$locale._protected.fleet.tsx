import { createFileRoute, Outlet } from "@tanstack/react-router";
import type { ComponentProps } from "react";
import { createLazyClientComponent } from "#app/runtime";
import { type CreateOrderPiece, FleetLayout, type FleetLayoutPieces } from "#app/session";
import { guardedBy, requireFleetMembership } from "../guards";
import { useFleetDriverShell } from "../screens/use-fleet-driver-shell";

export const Route = createFileRoute("/$locale/_protected/fleet")({
  beforeLoad: guardedBy(requireFleetMembership),
  component: FleetBranch,
});

const loadOrderPanel = () =>
  import("#app/order-creation/panel").then(({ CreateOrderPanelContent }) => CreateOrderPanelContent);

/** The panel for a new order; the agent's drawer and the first steps, as soon as their areas offer them. */
const pieces: FleetLayoutPieces = {
  createOrder: {
    Content: createLazyClientComponent<ComponentProps<CreateOrderPiece["Content"]>>(loadOrderPanel),
    load: loadOrderPanel,
  },
};

function FleetBranch() {
  return (
    <FleetLayout fleetDriverShell={useFleetDriverShell()} pieces={pieces}>
      <Outlet />
    </FleetLayout>
  );
}
