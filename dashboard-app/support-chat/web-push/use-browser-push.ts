import { useEffect } from "react";
import { useDashboardPlatform, useOnboardingStatus, useSession } from "#app/runtime";
import {
  browserPushPrecondition,
  browserPushWantedBy,
  disableBrowserPush,
  enableBrowserPush,
  forgetBrowserPush,
  syncBrowserPush,
  useBrowserPushState,
} from "./browser-push";

/** Whether this browser gets notices, and the way to change it. */
export function useBrowserPush() {
  return { ...useBrowserPushState(), enable: enableBrowserPush, disable: disableBrowserPush };
}

/** Keeps the browser known under the name of whoever is signed in, for as long as notices are wanted. */
export function useBrowserPushSync(): void {
  const { auth } = useDashboardPlatform();
  const userId = useSession().data?.user.id;
  const organizationId = useOnboardingStatus().data?.activeOrganizationId;
  useEffect(() => {
    const precondition = browserPushPrecondition();
    if (precondition) useBrowserPushState.setState({ status: precondition });
    else if (userId && organizationId && Notification.permission === "granted" && browserPushWantedBy() === userId) {
      // The card then offers to switch them on again.
      syncBrowserPush().catch(() => useBrowserPushState.setState({ status: "not_enabled", busy: false }));
    }
  }, [userId, organizationId]);
  useEffect(
    () => auth.onSessionRetiring(({ reason }) => (reason === "signed-out" ? forgetBrowserPush() : undefined)),
    [auth],
  );
}
