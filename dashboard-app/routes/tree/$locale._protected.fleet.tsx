/*
 * Checks the membership in a fleet, then frames all of its pages, both the control pages and the
 * driver's. The layout gets its larger parts from here as pieces, some of them loaded late.
 */
import { createFileRoute, Outlet } from "@tanstack/react-router";
import type { ComponentProps } from "react";
import { useFleetSetupGuideStatus } from "#app/onboarding/fleet/guide/status";
import { createLazyClientComponent } from "#app/runtime";
import { type CreateOrderPiece, FleetLayout, type FleetLayoutPieces } from "#app/session";
import { DrawerLoading } from "#ui/overlays";
import { guardedBy, requireFleetMembership } from "../guards";
import { FleetGettingStartedPanel } from "../screens/fleet-guide";
import { useFleetDriverShell } from "../screens/use-fleet-driver-shell";

export const Route = createFileRoute("/$locale/_protected/fleet")({
  beforeLoad: guardedBy(requireFleetMembership),
  component: FleetBranch,
});

/**
 * Resolves to the component itself and not to a module. It serves twice, as the loader of Content
 * and as load, so calling load early fetches the same module that Content will need.
 */
const loadOrderPanel = () =>
  import("#app/order-creation/panel").then(({ CreateOrderPanelContent }) => CreateOrderPanelContent);

/** The agent, the panel for a new order, and the first steps of a new fleet. */
const pieces: FleetLayoutPieces = {
  AgentDrawer: createLazyClientComponent(() => import("#app/agent/drawer").then((drawer) => drawer.FleetAIAgentDrawer)),
  createOrder: {
    Content: createLazyClientComponent<ComponentProps<CreateOrderPiece["Content"]>>(loadOrderPanel, {
      fallback: DrawerLoading,
    }),
    load: loadOrderPanel,
  },
  GettingStarted: FleetGettingStartedPanel,
};

/**
 * The shell and the state of the setup guide are read by hooks on each render, so the layout
 * follows their changes while the pages stay in the outlet.
 */
function FleetBranch() {
  return (
    <FleetLayout fleetDriverShell={useFleetDriverShell()} pieces={pieces} setupGuide={useFleetSetupGuideStatus()}>
      <Outlet />
    </FleetLayout>
  );
}
