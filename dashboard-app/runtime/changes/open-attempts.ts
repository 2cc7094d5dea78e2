import { getDashboardPlatform } from "../platform/platform-registry";
import { persistenceScopeKey } from "../session-state/persistence-scope";
import { openSessionBoundStorage } from "../session-state/sensitive-state-storage";
import { canonicalText, digestText } from "../transports/canonical-text";

/** A change that was sent and may have arrived. `before`: what the list of its records held until then. */
export type Attempt = { id: string; before: readonly string[] };

/** The place where one attempt is noted while nobody knows how it ended. */
type AttemptNote = {
  read(): Promise<Attempt | undefined>;
  write(attempt: Attempt): Promise<void>;
  remove(): Promise<void>;
};

/** Finds the note of the change with these values. */
export type OpenAttempts = (key: string) => Promise<AttemptNote>;

export function attemptsInMemory(): OpenAttempts {
  const open = new Map<string, Attempt>();
  return async (key) => ({
    read: async () => open.get(key),
    write: async (attempt) => void open.set(key, attempt),
    remove: async () => void open.delete(key),
  });
}

/** Whoever wants the same a day later wants it once more. */
const KEPT_MS = 24 * 60 * 60 * 1000;

/**
 * Notes that outlive a reload, for the same user in the same organization. What can't be noted is not sent. On the desktop they go
 * with the session.
 */
export const storedAttempts =
  (name: string): OpenAttempts =>
  async (key) => {
    const { storage } = await openSessionBoundStorage();
    const identity = await getDashboardPlatform().auth.getSessionIdentity();
    if (!storage || !identity) throw new Error("No storage is available for this change.");
    const scope = persistenceScopeKey(identity.subject, identity.organizationId, "");
    const place = `open-change:${await digestText(canonicalText({ name, scope, key }))}`;
    return {
      async read() {
        const { at, ...attempt } = JSON.parse((await storage.getItem(place)) ?? "{}");
        return Date.now() - at < KEPT_MS ? attempt : undefined;
      },
      async write(attempt) {
        await storage.setItem(place, JSON.stringify({ ...attempt, at: Date.now() }));
      },
      async remove() {
        // A note that stays leads to the same change again, never to a second one.
        await Promise.resolve(storage.removeItem(place)).catch(() => {});
      },
    };
  };
