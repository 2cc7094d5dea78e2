import { createFileRoute, Outlet } from "@tanstack/react-router";
import { useVehicleTypes } from "#app/fleet/vehicle-types";
import { BusinessWorkspaceLayout } from "#app/session";
import { guardedBy, requireBusinessMembership } from "../guards";

export const Route = createFileRoute("/$locale/_protected/business")({
  beforeLoad: guardedBy(requireBusinessMembership),
  component: BusinessBranch,
});

function BusinessBranch() {
  // Most pages here show vehicles; their types are there by then.
  useVehicleTypes();
  return (
    <BusinessWorkspaceLayout>
      <Outlet />
    </BusinessWorkspaceLayout>
  );
}
