import { createFileRoute, Outlet } from "@tanstack/react-router";
import { DriverLayout } from "#app/session";
import { guardedBy, requireWorkspaceType } from "../guards";

export const Route = createFileRoute("/$locale/_protected/driver")({
  beforeLoad: guardedBy(async (input) => ({ workspace: await requireWorkspaceType(input, "driver") })),
  component: () => (
    <DriverLayout>
      <Outlet />
    </DriverLayout>
  ),
});
