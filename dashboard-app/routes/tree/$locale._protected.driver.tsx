/*
 * Frames the driver's pages, after a guard has asked for the driver workspace and handed it on as
 * workspace.
 */
import { createFileRoute, Outlet } from "@tanstack/react-router";
import { DriverLayout } from "#app/session";
import { guardedBy, requireDriverWorkspace } from "../guards";

export const Route = createFileRoute("/$locale/_protected/driver")({
  beforeLoad: guardedBy(async (input) => ({ workspace: await requireDriverWorkspace(input) })),
  component: () => (
    <DriverLayout>
      <Outlet />
    </DriverLayout>
  ),
});
