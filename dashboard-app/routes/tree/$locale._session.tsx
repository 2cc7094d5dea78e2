/*
 * Requires a session before any page below it opens and puts its user into the route context as
 * initialSessionUser, where child routes read it. The layout sets the session observer beside the
 * page.
 */
import { createFileRoute, Outlet } from "@tanstack/react-router";
import { useDashboardLocation } from "#app/runtime";
import { DashboardMobileAppBanner, mobileAppForOnboardingPath, WorkspaceSessionObserver } from "#app/session";
import { guardedBy, requireSession } from "../guards";

/** Pages for somebody who is signed in, whether or not a workspace is open. */
export const Route = createFileRoute("/$locale/_session")({
  beforeLoad: guardedBy(async (input) => ({ initialSessionUser: (await requireSession(input)).user })),
  component: SessionBranchLayout,
});

function SessionBranchLayout() {
  // The path chooses the app; without one, no banner is shown.
  const app = mobileAppForOnboardingPath(useDashboardLocation().localizedPathname);
  return (
    <>
      <WorkspaceSessionObserver />
      {app && <DashboardMobileAppBanner app={app} />}
      <Outlet />
    </>
  );
}
