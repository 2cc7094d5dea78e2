import { createFileRoute, Outlet } from "@tanstack/react-router";
import { BusinessWorkspaceLayout } from "#app/session";
import { guardedBy, requireBusinessMembership } from "../guards";

export const Route = createFileRoute("/$locale/_protected/business")({
  beforeLoad: guardedBy(requireBusinessMembership),
  component: () => (
    <BusinessWorkspaceLayout>
      <Outlet />
    </BusinessWorkspaceLayout>
  ),
});
