/*
 * Turns window and document events into two subscriptions, each of which hands back a function
 * that takes its own listeners off again.
 */
import type { DashboardPlatform } from "../platform/dashboard-platform";

/** Tells when the user comes back to the window, and when the network does. */
export const windowLifecycle: DashboardPlatform["lifecycle"] = {
  onForeground(callback) {
    // This event also fires when the page gets hidden, so the state is checked. One return may
    // call back twice, through both listeners.
    const onVisibilityChange = () => {
      if (document.visibilityState === "visible") callback();
    };
    const onFocus = () => callback();
    window.addEventListener("focus", onFocus);
    document.addEventListener("visibilitychange", onVisibilityChange);
    return () => {
      window.removeEventListener("focus", onFocus);
      document.removeEventListener("visibilitychange", onVisibilityChange);
    };
  },
  onNetworkAvailable(callback) {
    const onOnline = () => callback();
    window.addEventListener("online", onOnline);
    return () => window.removeEventListener("online", onOnline);
  },
};
