import type { DashboardPlatform } from "#app/runtime";
import { createLifecycleClickTracker, type LifecycleClick } from "#app/session/lifecycle-clicks";

/** Reports when a link in a reminder opened the dashboard. Returns the function that ends it. */
export function captureLifecycleClicks(platform: DashboardPlatform, search: string): () => void {
  const tracker = createLifecycleClickTracker({
    getString: (key) => localStorage.getItem(key),
    set: (key, value) => localStorage.setItem(key, value),
    remove: (key) => localStorage.removeItem(key),
  });
  tracker.capture(new URLSearchParams(search));
  const flush = () => tracker.flush((click) => recordLifecycleClick(platform, click));
  flush();
  return platform.auth.onSessionChanged(({ reason }) => {
    // The next change of the session waits for this listener, and the request for the session.
    if (reason !== "signed-out") flush();
  });
}

async function recordLifecycleClick({ auth }: DashboardPlatform, click: LifecycleClick): Promise<void> {
  const [identity, user] = await Promise.all([auth.getSessionIdentity(), auth.getUser()]);
  if (!identity?.organizationId || !user) throw new Error("Lifecycle clicks wait for a workspace session");
  const { recordDashboardLifecycleClick } = await import("#app/session/notification-preferences");
  await recordDashboardLifecycleClick({ organizationId: identity.organizationId, userId: user.id }, click);
}
