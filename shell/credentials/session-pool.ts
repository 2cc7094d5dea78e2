/**
 * Hands a fixed set of sessions to requests, through `acquire` and the `release` of the lease it
 * gives. An entry is either in `free` or lent out, and requests that wait are served in the order
 * they came. The pool only reads `routeKey` to choose an entry; the borrower sets it.
 */
export type PoolEntry<Session> = { readonly session: Session; routeKey?: string };

export type Lease<Session> = { entry: PoolEntry<Session>; release: () => void };

/** Lends each session to one request at a time; whoever finds none free waits in line. */
export function createSessionPool<Session>(sessions: readonly Session[]) {
  const free: PoolEntry<Session>[] = sessions.map((session) => ({ session }));
  const waiting: ((lease: Lease<Session>) => void)[] = [];

  function lend(entry: PoolEntry<Session>): Lease<Session> {
    // A second `release` must do nothing, or the entry could serve two requests at once.
    let lent = true;
    return {
      entry,
      release: () => {
        if (!lent) return;
        lent = false;
        const next = waiting.shift();
        // The entry goes straight to the next in line whatever its `routeKey`, so the borrower
        // must compare that with its own route.
        if (next) next(lend(entry));
        else free.push(entry);
      },
    };
  }

  /** Prefers a session that already takes the wanted route. */
  async function acquire(routeKey: string, signal: AbortSignal): Promise<Lease<Session>> {
    signal.throwIfAborted();
    const entry =
      free.find((candidate) => candidate.routeKey === routeKey) ??
      free.find((candidate) => candidate.routeKey === undefined) ??
      free[0];
    if (entry) {
      free.splice(free.indexOf(entry), 1);
      return lend(entry);
    }
    return new Promise((resolve, reject) => {
      const leave = () => {
        // `take` removes this listener, so it is still in the line whenever this runs.
        waiting.splice(waiting.indexOf(take), 1);
        reject(signal.reason);
      };
      const take = (lease: Lease<Session>) => {
        signal.removeEventListener("abort", leave);
        resolve(lease);
      };
      signal.addEventListener("abort", leave, { once: true });
      waiting.push(take);
    });
  }

  return { acquire };
}
