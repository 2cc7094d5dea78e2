import { replaceEqualDeep } from "@tanstack/react-query";
import { useSyncExternalStore } from "react";

/** The auth service refuses a request. */
export type AuthError = { status: number; statusText: string; code?: string; message?: string };
export type AuthAnswer<Data> = { data: Data; error: null } | { data: null; error: AuthError };

/** What is known of something, and whether it still has to be read. After a failure the last answer stays. */
export type AuthReading<Data> = {
  data: Data | null;
  error: unknown;
  isPending: boolean;
  refetch(): Promise<void>;
};

const FRESH_MS = 1000;
const FIRST_RETRY_MS = 1000;
const RETRIES = 5;

/** Whether the service may well answer in a moment. */
const isPassing = (error: unknown) => ((error as Partial<AuthError> | null)?.status ?? 503) >= 500;

/** Something that the auth service knows and many screens show. It is read when the first of them opens. */
export function createAuthReading<Data>(read: () => Promise<AuthAnswer<Data | null>>) {
  const listeners = new Set<() => void>();
  let current: AuthReading<Data> = { data: null, error: null, isPending: true, refetch };
  let round = 0;
  let readAt = 0;
  let failures = 0;

  function change(next: Partial<AuthReading<Data>>): void {
    // Whoever shows it is drawn again only for news.
    current = replaceEqualDeep(current, { ...current, ...next });
    for (const listener of [...listeners]) listener();
  }

  async function refetch(): Promise<void> {
    round += 1;
    const own = round;
    readAt = 0;
    change({ isPending: current.data === null, error: null });
    const answer = await read().catch((error: unknown) => ({ data: null, error }));
    // A later request knows better.
    if (own !== round) return;
    // The session has ended, or the user belongs to the organization no longer.
    const isOver = [401, 403].includes((answer.error as AuthError | null)?.status ?? 0);
    const data = answer.error && !isOver ? current.data : answer.data;
    // Only an answer saves the next screen from asking: a request may have met the end of the last session.
    if (data !== null && !answer.error) readAt = Date.now();
    change({ data, error: answer.error, isPending: false });
    // Without an answer the window would stay as empty as that of somebody who may see nothing.
    if (data !== null || !answer.error || !isPassing(answer.error)) failures = 0;
    else if (failures < RETRIES) setTimeout(() => own === round && refetch(), FIRST_RETRY_MS * 2 ** failures++);
  }

  function follow(listener: () => void): () => void {
    listeners.add(listener);
    if (listeners.size === 1 && Date.now() - readAt > FRESH_MS) refetch();
    return () => listeners.delete(listener);
  }

  const get = () => current;
  return {
    get,
    refetch,
    /** What is known has changed: it is read at once, or when somebody needs it. */
    invalidate(): void {
      readAt = 0;
      if (listeners.size > 0) refetch();
    },
    use: () => useSyncExternalStore(follow, get),
  };
}
