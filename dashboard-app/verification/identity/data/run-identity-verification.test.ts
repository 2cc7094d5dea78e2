/*
 * Exercises `runIdentityVerification` against mocked client calls, a mocked capture and a mocked
 * wait, so no network or real delay is involved. `open` builds a flow around a queue of records,
 * and its mocks stay reachable so that a test can change an answer or count calls. Most
 * expectations follow one path: a known record starts a session, the capture ends, and the record
 * is read until it is decided. The others cover refused answers, the lock on parallel operations,
 * and a page that has gone.
 */
import { create } from "@bufbuild/protobuf";
import { beforeEach, expect, it, vi } from "vitest";
import {
  GetIdentityVerificationResponseSchema,
  IdentityVerificationStateSchema,
  StartIdentityVerificationResponseSchema,
  IdentityVerificationStatus as Status,
  IdentityVerificationSubject as Subject,
} from "#sdk/gen/payments/v1/identity_verification_pb";
import { runIdentityVerification } from "./run-identity-verification";

const sessionToken = "tok_12345678";
const session = { sessionUrl: `https://verify.didit.me/session/${sessionToken}`, sessionToken };
const notice = { version: "3", text: "Read this", locale: "de" };
/**
 * The defaults match the record that the mocked `start` answers with, so a test that overrides
 * revision or environment creates a mismatch on purpose.
 */
const record = (status: Status, recordRevision = "7", environment = "sandbox") =>
  create(IdentityVerificationStateSchema, { status, recordRevision, environment });

/** A check whose reads answer these records in turn, the last one again and again. */
function open(records: ReturnType<typeof record>[]) {
  // Keeps the last record once the queue is empty: with one PENDING record, every later read is
  // PENDING too.
  let state = records[0];
  const controller = new AbortController();
  const read = vi.fn(async () => {
    state = records.shift() ?? state;
    return create(GetIdentityVerificationResponseSchema, { required: true, state, notice });
  });
  const start = vi.fn(async (_: object) =>
    create(StartIdentityVerificationResponseSchema, { state: record(Status.PENDING), ...session }),
  );
  // The wide return type lets a test swap in another ending, such as "cancelled" or
  // "camera_denied".
  const capture = vi.fn(async (): Promise<"completed" | "cancelled" | "expired" | "camera_denied"> => "completed");
  // Resolves at once, so the polling delays are checked from the arguments and not by the clock.
  const wait = vi.fn(async (_: number) => {});
  const flow = runIdentityVerification({
    client: { getIdentityVerification: read, startIdentityVerification: start } as never,
    scope: { organizationId: "org", userId: "user" },
    subject: { purpose: Subject.INDEPENDENT_DRIVER },
    locale: "de",
    signal: controller.signal,
    isCurrent: () => true,
    capture,
    wait,
  });
  return { flow, read, start, capture, wait, controller };
}

const known = (state = record(Status.NOT_STARTED)) => ({ state, notice: notice as never });

let check: ReturnType<typeof open>;
// Reads use up the records and tests replace mock answers, so each test needs a new flow.
beforeEach(() => {
  check = open([record(Status.PENDING), record(Status.PROVIDER_APPROVED)]);
});

it("checks on this device and waits for the result", async () => {
  const { flow, start, capture, wait } = check;
  const { snapshot, submitted } = await flow.acknowledgeAndCapture(known());
  expect([snapshot?.state.status, submitted]).toEqual([Status.PROVIDER_APPROVED, false]);
  expect(start.mock.lastCall?.[0]).toMatchObject({
    expectedRecordRevision: "7",
    expectedEnvironment: "sandbox",
    noticeVersion: "3",
    noticeAcknowledged: true,
  });
  expect(capture).toHaveBeenCalledWith(
    { url: session.sessionUrl, token: sessionToken, locale: "de" },
    expect.any(AbortSignal),
  );
  // The first read finds PENDING, one wait of 1500 ms follows, and the second read finds the
  // approval, which ends the polling.
  expect(wait.mock.calls.map(([delayMs]) => delayMs)).toEqual([1500]);
});

it("leaves an undecided check to the vendor after fifty seconds", async () => {
  const { flow, read, wait } = open([record(Status.PENDING)]);
  expect(await flow.acknowledgeAndCapture(known())).toMatchObject({ submitted: true });
  // One read comes before the twelve waits and one after each of them. The waits add up to 1500 +
  // 2000 + 3000 + 4000 + 8 × 5000 = 50,500 ms.
  expect(read).toHaveBeenCalledTimes(13);
  expect(wait.mock.calls.reduce((total, [delayMs]) => total + delayMs, 0)).toBe(50_500);
});

it("asks for the revision of a record that was never started", async () => {
  const fresh = () => known(record(Status.NOT_STARTED, ""));
  expect(await check.flow.share(fresh())).toBe(session.sessionUrl);
  expect(check.start.mock.lastCall?.[0]).toMatchObject({ expectedRecordRevision: "7" });

  // The environment differs from the one the caller knew, so the flow has to stop before it asks
  // for a session.
  const moved = open([record(Status.NOT_STARTED, "7", "live")]);
  await expect(moved.flow.share(fresh())).rejects.toMatchObject({ issue: "changed" });
  expect(moved.start).not.toHaveBeenCalled();
});

it.each([
  ["another revision", { state: record(Status.PENDING, "8"), ...session }, "changed"],
  ["a session that is not open", { state: record(Status.CREATING), ...session }, "unavailable"],
  ["a strange page", { state: record(Status.PENDING), ...session, sessionUrl: "https://evil.example/" }, "unavailable"],
])("refuses an answer with %s", async (_, answer, issue) => {
  check.start.mockResolvedValue(create(StartIdentityVerificationResponseSchema, answer));
  await expect(check.flow.acknowledgeAndCapture(known())).rejects.toMatchObject({ issue });
  // A refused answer must never reach the capture, whatever the reason for refusing it.
  expect(check.capture).not.toHaveBeenCalled();
});

it("tells that a link is still being made, or where it went", async () => {
  const answer = (linkSentTo: string) =>
    create(StartIdentityVerificationResponseSchema, { state: record(Status.CREATING), linkSentTo });
  check.start.mockResolvedValue(answer(""));
  expect(await check.flow.share(known())).toBeNull();
  expect(await check.flow.sendLink(known())).toBeNull();
  check.start.mockResolvedValue(answer("n•••@trovela.example"));
  expect(await check.flow.sendLink(known())).toBe("n•••@trovela.example");
});

it("runs one check at a time, and is free again afterwards", async () => {
  const { flow, capture } = check;
  let leave = (_: "cancelled") => {};
  // The promise runs its callback immediately, so `leave` can end the capture before the flow has
  // even reached it.
  capture.mockReturnValueOnce(new Promise((resolve) => (leave = resolve)));
  const first = flow.acknowledgeAndCapture(known());
  // The first operation takes the lock before its first await, so this second one is refused
  // without any waiting.
  await expect(flow.share(known())).rejects.toMatchObject({ issue: "unavailable" });
  await vi.waitFor(() => expect(capture).toHaveBeenCalled());
  leave("cancelled");
  expect(await first).toMatchObject({ submitted: false });
  // Succeeds only if the lock was released when the first operation ended.
  expect(await flow.share(known())).toBe(session.sessionUrl);
});

it("reads the record anew after a capture that failed", async () => {
  check.capture.mockResolvedValueOnce("camera_denied");
  await expect(check.flow.acknowledgeAndCapture(known())).rejects.toMatchObject({ issue: "camera" });
  check.capture.mockRejectedValueOnce(new Error("gone"));
  await expect(check.flow.acknowledgeAndCapture(known())).rejects.toMatchObject({ issue: "failed" });
  // One read for each failed capture. The known revision is "7" both times, so opening the session
  // needs no read of its own.
  expect(check.read).toHaveBeenCalledTimes(2);
});

it("drops what comes after its page has gone", async () => {
  check.read.mockImplementationOnce(async () => {
    // Aborting before the throw makes the flow report "changed" in place of the request's own
    // error.
    check.controller.abort();
    throw new DOMException("aborted", "AbortError");
  });
  await expect(check.flow.read()).rejects.toMatchObject({ issue: "changed" });
});
