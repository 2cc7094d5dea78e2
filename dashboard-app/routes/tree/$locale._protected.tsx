/*
 * Asks for a workspace session before anything below loads, then puts the protected layout and the
 * inbox counts around all workspaces.
 */
import { createFileRoute, Outlet } from "@tanstack/react-router";
import { ProtectedLayout } from "#app/session";
import { askAhead, guardedBy, requireWorkspaceSession } from "../guards";
import { InboxCounts } from "../screens/inbox-counts";

/** Everything that happens in a workspace. */
export const Route = createFileRoute("/$locale/_protected")({
  beforeLoad: guardedBy(async (input) => {
    // Whatever fails here, the guards ask again.
    askAhead(input).catch(() => {});
    // This answer alone is awaited; what was asked ahead runs alongside and does not hold up the
    // page.
    return { workspace: await requireWorkspaceSession(input) };
  }),
  component: ProtectedBranch,
});

function ProtectedBranch() {
  return (
    <ProtectedLayout>
      <InboxCounts>
        <Outlet />
      </InboxCounts>
    </ProtectedLayout>
  );
}
