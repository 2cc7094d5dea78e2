export type RefreshStep = "session" | "active-organization" | "organization-list" | "active-member-roles";

type RefreshChain = {
  /** Each refreshes one thing and yields what went wrong, if anything did. */
  steps: Record<RefreshStep, () => Promise<unknown>>;
  reportError(error: unknown, step: RefreshStep): void;
  now?: () => number;
};

/** Coming back to the window and to the network often happens together, and many times an hour. */
const MIN_PAUSE_MS = 60_000;

/** Reads the session and what hangs on it anew, once for any number of calls that come close together. */
export function createWorkspaceRefreshChain({ steps, reportError, now = Date.now }: RefreshChain): () => Promise<void> {
  let running: Promise<void> | undefined;
  let succeededAt = Number.NEGATIVE_INFINITY;

  async function succeeds(step: RefreshStep): Promise<boolean> {
    const error = await steps[step]().catch((thrown: unknown) => thrown ?? new Error("Refresh failed"));
    if (error) reportError(error, step);
    return !error;
  }
  async function run(): Promise<void> {
    if (!(await succeeds("session"))) return;
    const organizations = await Promise.all([succeeds("active-organization"), succeeds("organization-list")]);
    if (organizations.includes(false)) return;
    if (await succeeds("active-member-roles")) succeededAt = now();
  }

  return () => {
    if (running) return running;
    if (now() - succeededAt < MIN_PAUSE_MS) return Promise.resolve();
    running = run().finally(() => {
      running = undefined;
    });
    return running;
  };
}
