/*
 * Frames the personal pages, after a guard has asked for a workspace of type "personal" and handed
 * it on as workspace.
 */
import { createFileRoute, Outlet } from "@tanstack/react-router";
import { PersonalWorkspaceLayout } from "#app/session";
import { guardedBy, requireWorkspaceType } from "../guards";

export const Route = createFileRoute("/$locale/_protected/_personal")({
  beforeLoad: guardedBy(async (input) => ({ workspace: await requireWorkspaceType(input, "personal") })),
  component: () => (
    <PersonalWorkspaceLayout>
      <Outlet />
    </PersonalWorkspaceLayout>
  ),
});
