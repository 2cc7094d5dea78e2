/*
 * Runs Electron's updater on a schedule and turns its events into one `phase` that listeners can
 * follow. Timers, a wake-up, the user and the version policy can all ask for a check, and all go
 * through `startCheck`, which ignores them while a check or download runs or an update is ready.
 * `userIsWaiting` remembers that somebody expects an answer, and the next outcome uses it up. The
 * policy is fetched alongside and decides only `required`. Where updates are not supported,
 * neither events nor timers are set up.
 */
import type { App, AutoUpdater, FeedURLOptions } from "electron";
import type { UpdatePhase, UpdateStatus } from "#sdk/bridge";
import { isSupportedVersion, type UpdatePolicy } from "./update-policy";

const INITIAL_DELAY_MS = 30_000;
const CHECK_INTERVAL_MS = 4 * 3_600_000;
const RESUME_GAP_MS = 3_600_000;

export type UserCheckOutcome = "downloading" | "failed" | "up-to-date";

export type UpdateController = {
  /** Looks for an update; one that the user asked for is answered with a message. */
  checkForUpdates(options?: { userInitiated?: boolean }): void;
  dispose(): void;
  getStatus(): UpdateStatus;
  /** The computer woke up: timers may have slept for days. */
  handleResume(): void;
  /** Quits and installs a downloaded update, if its user lets it; false when there is none. */
  install(): boolean;
  onStatusChanged(listener: (status: UpdateStatus) => void): () => void;
  readonly supported: boolean;
};

type Timers = Pick<typeof globalThis, "setTimeout" | "clearTimeout" | "setInterval" | "clearInterval">;

type UpdateControllerOptions = {
  app: Pick<App, "getVersion" | "isPackaged">;
  autoUpdater: NodeJS.EventEmitter & Pick<AutoUpdater, "setFeedURL" | "checkForUpdates" | "quitAndInstall">;
  feedUrl: URL | null;
  fetchPolicy: () => Promise<UpdatePolicy | null>;
  onReady: (status: UpdateStatus) => void;
  onUserCheckFinished: (outcome: UserCheckOutcome, status: UpdateStatus) => void;
  /** Closes the windows for good and then installs; not when their user keeps what he has not saved. */
  closeAndInstall: (install: () => void) => void;
  now?: () => number;
  platform?: NodeJS.Platform;
  architecture?: string;
  timers?: Timers;
};

/** Follows the system's update facility and the policy on supported versions, on macOS and Windows. */
export function createUpdateController({
  app,
  autoUpdater,
  feedUrl,
  fetchPolicy,
  onReady,
  onUserCheckFinished,
  closeAndInstall,
  now = Date.now,
  platform = process.platform,
  architecture = process.arch,
  timers = globalThis,
}: UpdateControllerOptions): UpdateController {
  const supported = app.isPackaged && feedUrl !== null && (platform === "darwin" || platform === "win32");
  const currentVersion = app.getVersion();
  const listeners = new Set<(status: UpdateStatus) => void>();
  const cleanUps: (() => void)[] = [];
  let phase: UpdatePhase = "idle";
  let required = false;
  let isDisposed = false;
  let hasStarted = false;
  let lastCheckAt = Number.NEGATIVE_INFINITY;
  let userIsWaiting = false;
  let policyIsLoading = false;

  const getStatus = (): UpdateStatus => ({ currentVersion, phase, required });

  function notify(): void {
    // Goes through a copy, so a listener that subscribes or unsubscribes others does not change
    // the round that is under way.
    for (const listener of [...listeners]) listener(getStatus());
  }

  function setPhase(next: UpdatePhase): void {
    if (phase === next) return;
    phase = next;
    notify();
  }

  function finishUserCheck(outcome: UserCheckOutcome): void {
    if (!userIsWaiting) return;
    // Cleared before the callback, so that a new user check started from within it keeps its own
    // flag.
    userIsWaiting = false;
    onUserCheckFinished(outcome, getStatus());
  }

  function startCheck(): void {
    if (isDisposed || phase === "checking" || phase === "downloading" || phase === "ready") return;
    // Noted before the outcome is known, so failed checks count towards the gap in `handleResume`
    // too.
    lastCheckAt = now();
    setPhase("checking");
    try {
      autoUpdater.checkForUpdates();
    } catch (error) {
      fail(error);
    }
  }

  function fail(error: unknown): void {
    console.error("Checking for updates failed", error instanceof Error ? error.message : "");
    // A downloaded update stays good, whatever a later check says.
    if (phase !== "ready") setPhase("failed");
    finishUserCheck("failed");
  }

  async function refreshPolicy(): Promise<void> {
    if (policyIsLoading) return;
    policyIsLoading = true;
    try {
      const policy = await fetchPolicy();
      // No policy means that nothing is required, whereas a failed fetch keeps the last answer.
      const next = policy !== null && !isSupportedVersion(currentVersion, policy);
      if (isDisposed || next === required) return;
      required = next;
      notify();
      // Before the first regular check this only records the requirement: the policy fetched in
      // `begin` may arrive within the initial delay, and the check then follows when the delay
      // ends.
      if (required && hasStarted) startCheck();
    } catch {
      // What was known of the policy stays.
    } finally {
      policyIsLoading = false;
    }
  }

  function checkRegularly(): void {
    hasStarted = true;
    // Needs no await, as it catches its own failures.
    refreshPolicy();
    startCheck();
  }

  function begin(feed: URL): void {
    autoUpdater.setFeedURL(feedOptions(feed, platform, architecture));
    const events: Record<string, (...args: never[]) => void> = {
      "checking-for-update": () => setPhase("checking"),
      error: fail,
      "update-available": () => {
        setPhase("downloading");
        finishUserCheck("downloading");
      },
      "update-downloaded": () => {
        // The user had his answer when the download began; that it is ready is told through
        // `onReady`.
        userIsWaiting = false;
        setPhase("ready");
        onReady(getStatus());
      },
      "update-not-available": () => {
        setPhase("idle");
        finishUserCheck("up-to-date");
      },
    };
    for (const [event, listener] of Object.entries(events)) {
      autoUpdater.on(event, listener as () => void);
      cleanUps.push(() => autoUpdater.removeListener(event, listener as () => void));
    }
    refreshPolicy();

    const first = timers.setTimeout(checkRegularly, INITIAL_DELAY_MS);
    const regular = timers.setInterval(checkRegularly, CHECK_INTERVAL_MS);
    // Node's timers would keep the process alive by themselves; timers that are passed in may have
    // no `unref`.
    first.unref?.();
    regular.unref?.();
    cleanUps.push(
      () => timers.clearTimeout(first),
      () => timers.clearInterval(regular),
    );
  }

  // `supported` implies a feed, and being a constant it lets TypeScript narrow `feedUrl` here.
  if (supported) begin(feedUrl);

  return {
    supported,
    getStatus,
    checkForUpdates({ userInitiated = false } = {}) {
      if (!supported || isDisposed) return;
      refreshPolicy();
      if (phase === "ready") return;
      if (userInitiated) userIsWaiting = true;
      // A running download will not announce itself again, so the user is answered at once. During
      // a running check `startCheck` does nothing, and that check's outcome answers him.
      if (phase === "downloading") finishUserCheck("downloading");
      else startCheck();
    },
    handleResume() {
      if (!supported || isDisposed || !hasStarted) return;
      refreshPolicy();
      // With a last check 20 minutes ago nothing happens; from one hour on, a new one starts.
      if (now() - lastCheckAt >= RESUME_GAP_MS) startCheck();
    },
    install() {
      if (isDisposed || phase !== "ready") return false;
      // True says only that the closing was asked for: the user may still keep his windows, and
      // then nothing is installed.
      closeAndInstall(() => autoUpdater.quitAndInstall());
      return true;
    },
    onStatusChanged(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    dispose() {
      if (isDisposed) return;
      isDisposed = true;
      listeners.clear();
      // An error that nobody listens to would end the process while it quits.
      if (supported) autoUpdater.on("error", () => undefined);
      // Comes after the empty error listener is added, since it removes `fail` and would otherwise
      // leave a moment without any.
      for (const cleanUp of cleanUps) cleanUp();
    },
  };
}

function feedOptions(feed: URL, platform: NodeJS.Platform, architecture: string): FeedURLOptions {
  // Resolved like a relative link, so the feed's path needs its closing slash: `/updates/` leads
  // to `/updates/darwin/arm64`, but `/updates` to `/darwin/arm64`.
  const folder = new URL(`${platform}/${architecture}`, feed).href;
  // macOS reads one file that names the newest version, Windows a folder.
  return platform === "darwin" ? { url: `${folder}/RELEASES.json`, serverType: "json" } : { url: folder };
}
