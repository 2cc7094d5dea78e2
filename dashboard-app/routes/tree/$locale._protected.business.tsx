/*
 * Checks the membership in a business before any page below it loads, then frames those pages in
 * the business layout.
 */
import { createFileRoute, Outlet } from "@tanstack/react-router";
import { createLazyClientComponent } from "#app/runtime";
import { BusinessWorkspaceLayout } from "#app/session";
import { guardedBy, requireBusinessMembership } from "../guards";

export const Route = createFileRoute("/$locale/_protected/business")({
  beforeLoad: guardedBy(requireBusinessMembership),
  component: BusinessBranch,
});

// Most pages here show vehicles, but the first screen can do without.
const VehicleTypesReady = createLazyClientComponent(async () => {
  return (await import("../screens/vehicle-types-ready")).VehicleTypesReady;
});

/**
 * VehicleTypesReady stands beside the outlet and not around it, so the pages are not its children.
 */
function BusinessBranch() {
  return (
    <BusinessWorkspaceLayout>
      <VehicleTypesReady />
      <Outlet />
    </BusinessWorkspaceLayout>
  );
}
