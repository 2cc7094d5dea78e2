/*
 * Keeps the signed-in user and organization as one snapshot, so that callers share a read of the
 * host. A read waits until the session is ready, then takes the current promise or starts a new
 * one. If the network fails, the last good snapshot stands in for a while. Invalidating raises a
 * generation, by which reads under way notice that their result is out of date.
 */
import type { DesktopAuthUser, DesktopBridge, SessionIdentity } from "#sdk/bridge";
import { FetchNetworkError } from "../network/fetch-network-error";
import { UnfittingAnswerError } from "../queries/classify-client-error";

const REUSE_MS = 3_000;
const STALE_TOLERANCE_MS = 30_000;
/**
 * The error itself is looked at too, so up to four links in all.
 */
const MAX_CAUSES = 3;

const networkFailure = new RegExp(
  `\\b(?:${[
    "ERR_ADDRESS_UNREACHABLE",
    "ERR_CONNECTION_CLOSED",
    "ERR_CONNECTION_RESET",
    "ERR_CONNECTION_TIMED_OUT",
    "ERR_INTERNET_DISCONNECTED",
    "ERR_NAME_NOT_RESOLVED",
    "ERR_NETWORK_CHANGED",
    "ERR_NETWORK_IO_SUSPENDED",
    "ERR_TIMED_OUT",
  ].join("|")})\\b`,
);

/** What the host says while the sign-in service is in trouble, or out of reach. */
const serviceFailure = "Authenticated desktop session is unavailable";

/** Who is signed in, and for which organization, read together. */
export type SessionSnapshot = { identity: SessionIdentity | null; user: DesktopAuthUser | null };

export type SessionSnapshotCache = { read(): Promise<SessionSnapshot>; invalidate(): void };

type HostSession = Pick<DesktopBridge["auth"], "getSessionIdentity" | "getUser">;

/** Spares the host repeated reads, and bridges short trouble with the network. */
export function createSessionSnapshotCache(
  host: HostSession,
  now: () => number,
  waitUntilReady: () => Promise<void>,
): SessionSnapshotCache {
  let generation = 0;
  let current: { startedAt: number; result: Promise<SessionSnapshot> } | null = null;
  let lastGood: { readAt: number; snapshot: SessionSnapshot } | null = null;

  async function readHost(): Promise<SessionSnapshot> {
    const startedIn = generation;
    try {
      const [identity, user] = await Promise.all([host.getSessionIdentity(), host.getUser()]);
      // The session changed meanwhile: the caller gets a fresh read instead of the old session's
      // snapshot.
      if (generation !== startedIn) return read();
      // With nobody signed in both sides are undefined, so two nulls pass as a valid snapshot.
      if (identity?.subject !== user?.id) throw new UnfittingAnswerError("Desktop session snapshot is inconsistent");
      const snapshot = { identity, user };
      lastGood = { readAt: now(), snapshot };
      return snapshot;
    } catch (error) {
      // `current` and `lastGood` may already belong to the new session, so a late failure leaves
      // them alone.
      if (generation !== startedIn) throw error;
      if (isNetworkFailure(error) && lastGood && now() - lastGood.readAt <= STALE_TOLERANCE_MS) {
        return lastGood.snapshot;
      }
      // A failed read must not be reused; the next caller asks the host at once.
      current = null;
      // The host's errors arrive as text. By its kind, guards know that nobody has answered.
      throw isNetworkFailure(error) || String(error).includes(serviceFailure) ? new FetchNetworkError(error) : error;
    }
  }

  async function read(): Promise<SessionSnapshot> {
    await waitUntilReady();
    if (!current || now() - current.startedAt > REUSE_MS) current = { startedAt: now(), result: readHost() };
    return current.result;
  }

  return {
    read,
    invalidate() {
      generation += 1;
      current = null;
      // Otherwise a network failure after the change could bring back the former user.
      lastGood = null;
    },
  };
}

function isNetworkFailure(error: unknown): boolean {
  const seen = new Set<unknown>();
  // Remembering the links also ends a chain of causes that leads back to itself.
  for (let link = error; link && !seen.has(link) && seen.size <= MAX_CAUSES; link = (link as Error).cause) {
    if (networkFailure.test(String(link))) return true;
    seen.add(link);
  }
  return false;
}
