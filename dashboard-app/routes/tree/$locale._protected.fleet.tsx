import { createFileRoute, Outlet } from "@tanstack/react-router";
import type { ComponentProps } from "react";
import { useFleetSetupGuideStatus } from "#app/onboarding/fleet/guide/status";
import { createLazyClientComponent } from "#app/runtime";
import { type CreateOrderPiece, FleetLayout, type FleetLayoutPieces } from "#app/session";
import { guardedBy, requireFleetMembership } from "../guards";
import { FleetGettingStartedPanel } from "../screens/fleet-guide";
import { useFleetDriverShell } from "../screens/use-fleet-driver-shell";

export const Route = createFileRoute("/$locale/_protected/fleet")({
  beforeLoad: guardedBy(requireFleetMembership),
  component: FleetBranch,
});

const loadOrderPanel = () =>
  import("#app/order-creation/panel").then(({ CreateOrderPanelContent }) => CreateOrderPanelContent);

/** The panel for a new order, and the first steps of a new fleet; the agent's drawer as soon as its area offers it. */
const pieces: FleetLayoutPieces = {
  createOrder: {
    Content: createLazyClientComponent<ComponentProps<CreateOrderPiece["Content"]>>(loadOrderPanel),
    load: loadOrderPanel,
  },
  GettingStarted: FleetGettingStartedPanel,
};

function FleetBranch() {
  return (
    <FleetLayout fleetDriverShell={useFleetDriverShell()} pieces={pieces} setupGuide={useFleetSetupGuideStatus()}>
      <Outlet />
    </FleetLayout>
  );
}
