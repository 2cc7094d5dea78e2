/*
 * Shows the dispatch workspace in its own default view, with the fleet guide after it.
 */
import { createFileRoute } from "@tanstack/react-router";
import { DispatchWorkspace, DispatchWorkspaceSkeleton } from "#app/dispatch/board";
import { FleetScheduler } from "#app/dispatch/scheduler";
import { DispatchTenderInvitations } from "#app/marketplace/tenders";
import { DispatchDriverDetail } from "../screens/dispatch-driver-detail";
import { FleetGuideOnPage } from "../screens/fleet-guide";

/**
 * The skeleton stands in while the route is pending.
 */
export const Route = createFileRoute("/$locale/_protected/fleet/_control/dispatch")({
  component: DispatchPage,
  pendingComponent: DispatchWorkspaceSkeleton,
});

/**
 * Scheduler, driver detail and tenders are passed as components, so the workspace decides where
 * and when to draw them.
 */
function DispatchPage() {
  return (
    <>
      <DispatchWorkspace
        Scheduler={FleetScheduler}
        DriverDetail={DispatchDriverDetail}
        Tenders={DispatchTenderInvitations}
      />
      <FleetGuideOnPage />
    </>
  );
}
