/*
 * Keeps a set of session listeners and calls them in the order in which they were added.
 */
import type { DashboardSessionEvent, SessionListener } from "../platform/dashboard-platform";

/** Listeners that run one after the other, each awaited. */
export function createListenerSet() {
  const listeners = new Set<SessionListener>();
  return {
    add(listener: SessionListener): () => void {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    async call(event: DashboardSessionEvent): Promise<void> {
      // Runs over a copy, so a listener added meanwhile waits for the next event. One that throws
      // stops the rest and rejects the call.
      for (const listener of [...listeners]) await listener(event);
    },
  };
}
