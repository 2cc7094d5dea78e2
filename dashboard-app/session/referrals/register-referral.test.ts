/*
 * Runs registerReferral with a stubbed sender and an in-memory localStorage, then checks the
 * status it returns, whether the pending referral survives and how often the user is told. The
 * cases share one store and one toast spy, so both are emptied before each of them.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { beforeEach, expect, it, vi } from "vitest";
import { ReferralUseStatus } from "#sdk/gen/referrals/v1/referrals_pb";
import { toast } from "#ui/toast";
import { capturePendingReferral, readPendingReferral } from "./pending-referral";
import { registerReferral } from "./register-referral";

const stored = new Map<string, string>();
vi.stubGlobal("localStorage", {
  // A browser gives null for a missing key, not undefined.
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => stored.set(key, value),
  removeItem: (key: string) => stored.delete(key),
});
const notice = vi.spyOn(toast, "error").mockReturnValue("");
beforeEach(() => {
  stored.clear();
  // Clears the counted calls only; the mocked return value stays, so no real toast appears in
  // later cases.
  notice.mockClear();
});

/**
 * Returns a function so that the rejection arises when send is called, not while the table of
 * cases is built, where nobody would handle it.
 */
const refuse = (code: Code) => () => Promise.reject(new ConnectError("refused", code));
const answer = (status?: ReferralUseStatus) => async () => ({ use: status === undefined ? undefined : { status } });

it.each([
  { name: "a counted one", send: answer(ReferralUseStatus.REGISTERED), status: "registered", isKept: false, told: 0 },
  { name: "a rejected one", send: answer(ReferralUseStatus.REJECTED), status: "rejected", isKept: false, told: 1 },
  { name: "an empty answer", send: answer(), status: "incomplete", isKept: true, told: 1 },
  { name: "an unknown code", send: refuse(Code.NotFound), status: "error", isKept: false, told: 1 },
  { name: "a service that is down", send: refuse(Code.Unavailable), status: "error", isKept: true, told: 1 },
])("after $name: $status, kept: $isKept", async ({ send, status, isKept, told }) => {
  capturePendingReferral({ code: "ABC123" });
  // The message is needed for the counts in told: without it no toast is raised, even after a
  // failure.
  expect(await registerReferral({ failureMessage: "Not applied", send })).toMatchObject({ status });
  expect(readPendingReferral() !== null).toBe(isKept);
  expect(notice).toHaveBeenCalledTimes(told);
});

it.each([
  [{ code: "A", accountType: "driver" }, "referral-default"],
  [{ code: "A", accountType: "business" }, "referral-org-first-payment"],
  [{ code: "A", accountType: "driver", programKey: "spring" }, "spring"],
])("registers %o under %s", async (referral, programKey) => {
  capturePendingReferral(referral);
  const send = vi.fn(answer(ReferralUseStatus.REGISTERED));
  await registerReferral({ send });
  // A programKey in the referral wins over the one derived from accountType, and accountType
  // itself is not sent.
  expect(send).toHaveBeenCalledExactlyOnceWith({ programKey, code: "A" });
});

it("asks for nothing without a recommendation, and leaves a newer one alone", async () => {
  const send = vi.fn(async () => {
    // Plays a referral that comes in during the request. The rejection then belongs to OLDER, so
    // it must neither clear NEWER nor raise a toast.
    capturePendingReferral({ code: "NEWER" });
    return { use: { status: ReferralUseStatus.REJECTED } };
  });
  expect(await registerReferral({ send })).toMatchObject({ status: "no-context" });
  expect(send).not.toHaveBeenCalled();
  capturePendingReferral({ code: "OLDER" });
  await registerReferral({ failureMessage: "Not applied", send });
  expect(readPendingReferral()?.code).toBe("NEWER");
  expect(notice).not.toHaveBeenCalled();
});
