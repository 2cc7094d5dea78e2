type Work<Result> = (signal: AbortSignal) => Promise<Result>;

/** Work that changes the session; the name stands in its messages. */
export type SessionChangeKind = "sign-out" | "organization-switch" | "account-change";

type Item<Result> = {
  version: number;
  isCompletion: boolean;
  /** What the caller hears once a newer session action has taken over. */
  supersededMessage: string;
  work: Work<Result>;
  signal?: AbortSignal | undefined;
};

type Options = {
  /** Withdraws the sign-in that waits in the browser. */
  clearPendingSignIn: () => void;
  timeoutMs: number;
  /** How long a read may take, from when it was asked for. */
  readTimeoutMs?: number;
};

export type AuthSessionCoordinator = ReturnType<typeof createAuthSessionCoordinator>;

/**
 * Runs all work on the session one after another. A newer session action (sign-in, sign-out, organization switch) aborts
 * older work, and no result of an older session reaches a newer one.
 */
export function createAuthSessionCoordinator({ clearPendingSignIn, timeoutMs, readTimeoutMs = timeoutMs }: Options) {
  let lastVersion = 0;
  let sessionVersion = 0;
  let pendingSignIn: { state: string; version: number } | null = null;
  let completing = false;
  let active: { controller: AbortController; isCompletion: boolean; version: number } | null = null;
  let tail: Promise<unknown> = Promise.resolve();

  function enqueue<Result>(item: Item<Result>): Promise<Result> {
    const result = tail.then(() => run(item));
    tail = result.catch(() => undefined);
    return result;
  }

  async function run<Result>({
    version,
    isCompletion,
    supersededMessage,
    work,
    signal,
  }: Item<Result>): Promise<Result> {
    const assertCurrent = () => {
      if (version !== sessionVersion) throw new Error(supersededMessage);
    };
    assertCurrent();
    signal?.throwIfAborted();
    const controller = new AbortController();
    const abort = () => controller.abort(signal?.reason);
    signal?.addEventListener("abort", abort, { once: true });
    const timer = setTimeout(() => {
      controller.abort(new DOMException("Desktop authentication operation timed out", "TimeoutError"));
    }, timeoutMs).unref();
    const item = { controller, isCompletion, version };
    active = item;
    try {
      const result = await Promise.race([work(controller.signal), rejectOnAbort(controller.signal)]);
      assertCurrent();
      return result;
    } finally {
      clearTimeout(timer);
      signal?.removeEventListener("abort", abort);
      active = null;
    }
  }

  /** From here on, everything older is void: work in progress, and a sign-in that waits in the browser. */
  function beginSessionAction(version: number, label: string): void {
    sessionVersion = version;
    pendingSignIn = null;
    clearPendingSignIn();
    if (!active || active.version >= version) return;
    const subject = active.isCompletion ? "authentication" : "session operation";
    active.controller.abort(new DOMException(`Desktop ${subject} was superseded by ${label}`, "AbortError"));
  }

  function nextVersion(): number {
    lastVersion += 1;
    return lastVersion;
  }

  function assertNotCompleting(): void {
    if (completing) throw new Error("Desktop authentication completion is already in progress");
  }

  return {
    assertNotCompleting,

    /** Notes that a sign-in waits in the browser. Returns whether it is still the latest one. */
    expectSignIn(state: string): () => boolean {
      const expected = { state, version: nextVersion() };
      pendingSignIn = expected;
      return () => pendingSignIn === expected;
    },

    forgetSignIn(): void {
      pendingSignIn = null;
      clearPendingSignIn();
    },

    /** Completes the sign-in of this state. `consume` hands out what is needed for it, once. */
    async commitMatching<Pending, Result>(
      state: string,
      consume: (state: string) => Pending | null,
      work: (pending: Pending, signal: AbortSignal) => Promise<Result>,
    ): Promise<Result> {
      assertNotCompleting();
      const pending = consume(state);
      if (pending === null) throw new Error("Matching pending desktop authentication is unavailable or expired");
      completing = true;
      try {
        const version = pendingSignIn?.state === state ? pendingSignIn.version : nextVersion();
        beginSessionAction(version, "login");
        return await enqueue({
          version,
          isCompletion: true,
          supersededMessage: "Desktop authentication was superseded by a newer session action",
          work: (signal) => work(pending, signal),
        });
      } finally {
        completing = false;
      }
    },

    mutateSession<Result>(kind: SessionChangeKind, work: Work<Result>, signal?: AbortSignal): Promise<Result> {
      const version = nextVersion();
      beginSessionAction(version, kind);
      const supersededMessage = `Desktop ${kind} was superseded by a newer session action`;
      return enqueue({ version, isCompletion: false, supersededMessage, work, signal });
    },

    readSession<Result>(work: Work<Result>, signal?: AbortSignal): Promise<Result> {
      const supersededMessage = "Desktop session read was superseded by a newer session action";
      const limit = AbortSignal.timeout(readTimeoutMs);
      return enqueue({
        version: sessionVersion,
        isCompletion: false,
        supersededMessage,
        work,
        signal: signal ? AbortSignal.any([signal, limit]) : limit,
      });
    },
  };
}

function rejectOnAbort(signal: AbortSignal): Promise<never> {
  return new Promise((_, reject) => {
    signal.addEventListener("abort", () => reject(signal.reason), { once: true });
  });
}
