import { useEffect } from "react";
import { useDashboardLocation, useDashboardPlatform, useDashboardRouter } from "#app/runtime";
import { buildSignInRoute } from "../sign-in/sign-in-route";
import { useWorkspaceSessionRecovery } from "./use-workspace-session-recovery";

/** Belongs on every page that needs a session: when it ends, the user signs in and comes back here. */
export function WorkspaceSessionObserver() {
  useWorkspaceSessionRecovery();
  const { auth } = useDashboardPlatform();
  const router = useDashboardRouter();
  const { href, locale } = useDashboardLocation();

  useEffect(
    () =>
      auth.onSessionChanged(({ reason, navigationOwnedByCaller }) => {
        if (reason === "signed-out" && !navigationOwnedByCaller) router.replace(buildSignInRoute(locale, href));
      }),
    [auth, router, href, locale],
  );
  return null;
}
