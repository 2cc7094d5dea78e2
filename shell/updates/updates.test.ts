/*
 * Drives the update controller with a fake updater, a fake clock and a policy held in memory, then
 * checks the policy reader against ready-made responses. The controller's status changes and its
 * callbacks write to one shared log, so a test can compare the order in which they happen. Events
 * emitted on the fake updater stand for the answers of the real one.
 */
import { EventEmitter } from "node:events";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { createUpdateController } from "./update-controller";
import { fetchUpdatePolicy, type UpdatePolicy } from "./update-policy";

const feedUrl = new URL("https://releases.trovela.example/desktop/");

/**
 * Builds a controller that may update unless a test overrides one of the three conditions:
 * platform, packaging or feed.
 */
function startController({
  platform = "darwin" as NodeJS.Platform,
  isPackaged = true,
  feed = feedUrl as URL | null,
} = {}) {
  // A real emitter, so the controller's own listeners run synchronously inside each emit; the
  // three methods only record their calls.
  const facility = Object.assign(new EventEmitter(), {
    setFeedURL: vi.fn(),
    checkForUpdates: vi.fn(),
    quitAndInstall: vi.fn(),
  });
  const log: string[] = [];
  // Read afresh at every fetch, so a range set in the middle of a test counts from the next fetch
  // on.
  let policy: UpdatePolicy | null = null;
  const controller = createUpdateController({
    app: { getVersion: () => "1.2.0", isPackaged },
    autoUpdater: facility,
    feedUrl: feed,
    fetchPolicy: async () => policy,
    onReady: () => log.push("box: ready"),
    onUserCheckFinished: (outcome) => log.push(`box: ${outcome}`),
    // Logs before it runs the install, so the log shows that closing the windows was asked for.
    closeAndInstall: (install) => {
      log.push("close windows");
      install();
    },
    platform,
  });
  // Subscribed after creation, so the log holds changes only, not the status the controller starts
  // with.
  controller.onStatusChanged(({ phase, required }) => log.push(required ? `${phase}, required` : phase));
  return {
    controller,
    facility,
    log,
    setPolicy: (range: string) => {
      policy = { supportedVersions: range };
    },
  };
}

beforeEach(() => {
  // Must come before the controller is created, or its timers would run on the real clock.
  vi.useFakeTimers();
  vi.spyOn(console, "error").mockImplementation(() => undefined);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe("update", () => {
  it("is found by itself, downloaded and installed when the user wants it", () => {
    const { controller, facility, log } = startController();
    // Nothing has been downloaded yet, so there is nothing to install.
    expect(controller.install()).toBe(false);
    vi.advanceTimersByTime(60_000);
    facility.emit("update-available");
    facility.emit("update-downloaded");
    // A later failure does not spoil what has been downloaded, and no further check begins.
    facility.emit("error", new Error("offline"));
    // A whole day passes, enough to reveal a repeated check if a finished download did not stop
    // them.
    vi.advanceTimersByTime(24 * 3_600_000);
    expect(facility.checkForUpdates).toHaveBeenCalledOnce();
    expect(controller.install()).toBe(true);
    expect(log).toEqual(["checking", "downloading", "ready", "box: ready", "close windows"]);
    expect(facility.quitAndInstall).toHaveBeenCalledOnce();
  });

  it.each([
    { event: "update-not-available", outcome: "up-to-date" },
    { event: "update-available", outcome: "downloading" },
    { event: "error", outcome: "failed" },
  ])("tells a user who asked: $outcome", ({ event, outcome }) => {
    const { controller, facility, log } = startController();
    controller.checkForUpdates();
    // Joins the check begun on the line before; the answer must still reach the user who asked
    // second.
    controller.checkForUpdates({ userInitiated: true });
    facility.emit(event, new Error("offline"));
    // The same event again must not bring a second box, since the request has been answered.
    facility.emit(event, new Error("offline"));
    expect(log.filter((line) => line.startsWith("box"))).toEqual([`box: ${outcome}`]);
  });

  it("answers at once while it downloads", () => {
    const { controller, facility, log } = startController();
    // The download was not started by a user, so no box appears until one asks.
    facility.emit("update-available");
    controller.checkForUpdates({ userInitiated: true });
    expect(log.at(-1)).toBe("box: downloading");
    expect(facility.checkForUpdates).not.toHaveBeenCalled();
  });

  it("is sought again after a long sleep only", () => {
    const { controller, facility } = startController();
    controller.handleResume();
    // Coming back right after the start does not bring the first check forward; that one runs
    // within the next 30 seconds.
    expect(facility.checkForUpdates).not.toHaveBeenCalled();
    vi.advanceTimersByTime(30_000);
    facility.emit("update-not-available");
    controller.handleResume();
    expect(facility.checkForUpdates).toHaveBeenCalledTimes(1);
    // Moves the clock without firing timers, as a sleeping machine would, so the second check can
    // only come from the resume.
    vi.setSystemTime(Date.now() + 2 * 3_600_000);
    controller.handleResume();
    expect(facility.checkForUpdates).toHaveBeenCalledTimes(2);
  });

  it("is fetched at once when the running version is no longer supported", async () => {
    const { controller, facility, log, setPolicy } = startController();
    await vi.advanceTimersByTimeAsync(30_000);
    facility.emit("update-not-available");
    // The running 1.2.0 falls outside this range. The last check has only just ended, so a resume
    // alone would not begin another; the policy does.
    setPolicy(">=1.3.0");
    controller.handleResume();
    // Lets the pending promises settle while the clock stands still, which shows that the check
    // waits for no timer.
    await vi.advanceTimersByTimeAsync(0);
    expect(log).toEqual(["checking", "idle", "idle, required", "checking, required"]);
  });

  it("survives a failure that arrives while the application quits", () => {
    const { controller, facility, log } = startController();
    controller.dispose();
    // An emitter throws when an error event has no listener, so one must remain after disposal.
    expect(() => facility.emit("error", new Error("aborted"))).not.toThrow();
    controller.checkForUpdates({ userInitiated: true });
    expect(log).toEqual([]);
  });

  it.each([
    { name: "on Linux", options: { platform: "linux" as const } },
    { name: "from the source tree", options: { isPackaged: false } },
    { name: "without a feed", options: { feed: null } },
  ])("is not offered $name", ({ options }) => {
    const { controller, facility } = startController(options);
    controller.checkForUpdates({ userInitiated: true });
    // Long enough for any scheduled check to have shown itself.
    vi.advanceTimersByTime(24 * 3_600_000);
    expect(controller.supported).toBe(false);
    expect(controller.getStatus()).toEqual({ currentVersion: "1.2.0", phase: "idle", required: false });
    expect(facility.checkForUpdates).not.toHaveBeenCalled();
  });
});

describe("policy document", () => {
  // Responses built from a string carry no content-length header, which the reader takes as 0. The
  // long text of 20,000 bytes is therefore caught while its body is counted against the limit of
  // 16,384.
  const json = (value: unknown) => new Response(JSON.stringify(value));
  it.each([
    { name: "range", response: json({ supportedVersions: ">=1.4.0" }), policy: { supportedVersions: ">=1.4.0" } },
    { name: "none", response: new Response("", { status: 404 }), policy: null },
    { name: "broken service", response: new Response("", { status: 500 }), fails: "policy is unavailable" },
    { name: "long text", response: new Response("x".repeat(20_000)), fails: "policy is too large" },
    { name: "no range", response: json({ supportedVersions: "newest" }), fails: "supportedVersions" },
  ])("$name", async ({ response, policy, fails }) => {
    const answer = fetchUpdatePolicy(async () => response, feedUrl);
    // Matches a part of the message; for a bad range that is the field's name, which the schema's
    // error mentions.
    if (fails) await expect(answer).rejects.toThrow(fails);
    else expect(await answer).toEqual(policy);
  });
});
