/*
 * Holds the rules of an identity check as tables: which session addresses are accepted, which view
 * a status leads to, which records can be used and which issue an error becomes. Each row is a
 * case of its own, and the state and notice rows only override what they are about.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import {
  IdentityVerificationNoticeSchema,
  IdentityVerificationStateSchema,
  IdentityVerificationStatus as Status,
} from "#sdk/gen/payments/v1/identity_verification_pb";
import { toVerificationError, verificationIssueOf } from "./verification-error";
import { isTrustedVerificationSessionUrl } from "./verification-session";
import { isUsableVerificationSnapshot, submittedVerificationView } from "./verification-snapshot";

/**
 * Twelve characters from the permitted set, so the token passes its own check and the address
 * decides the outcome of most rows below.
 */
const token = "tok_12345678";
const page = `https://verify.didit.me/session/${token}`;

// One locale segment before "session" is accepted, two are not. A bare "?" leaves the parsed
// search empty and is caught only in the full address. The token ".{8}" is refused before it can
// act as a pattern, and "1234567" is one character short of the minimum of eight.
it.each([
  [page, token, true],
  [`https://verify.didit.me/de-DE/session/${token}/`, token, true],
  [`https://verify.didit.me/de/x/session/${token}`, token, false],
  [`${page}/more`, token, false],
  [`${page}?next=evil`, token, false],
  [`${page}?`, token, false],
  [`${page}#x`, token, false],
  [page, "tok_87654321", false],
  ["https://verify.didit.me/session/.{8}", ".{8}", false],
  ["https://verify.didit.me/session/1234567", "1234567", false],
  [`https://user@verify.didit.me/session/${token}`, token, false],
  [`https://verify.didit.me:8443/session/${token}`, token, false],
  [`http://verify.didit.me/session/${token}`, token, false],
  [`https://verify.didit.me.evil.example/session/${token}`, token, false],
  [`/session/${token}`, token, false],
])("%s with the token %s is trusted: %s", (url, given, isTrusted) => {
  expect(isTrustedVerificationSessionUrl(url, given)).toBe(isTrusted);
});

// Having handed in a check matters only while it is pending: "continue" then becomes "checking".
// An approved check or one in review shows the same view either way.
it.each([
  [{ status: Status.NOT_STARTED }, false, "start"],
  [{ status: Status.CREATING }, false, "preparing"],
  [{ status: Status.CREATING, sessionUnavailable: true }, false, "unavailable"],
  [{ status: Status.PENDING }, false, "continue"],
  [{ status: Status.PENDING }, true, "checking"],
  [{ status: Status.PROVIDER_APPROVED }, true, "verified"],
  [{ status: Status.DECLINED, retryAvailable: true }, false, "retry"],
  [{ status: Status.EXPIRED }, false, "support"],
  [{ status: Status.IN_REVIEW }, true, "review"],
  [{ status: Status.UNKNOWN }, false, "review"],
])("%o, handed in: %s, shows %s", (state, submitted, view) => {
  expect(submittedVerificationView(create(IdentityVerificationStateSchema, state), submitted)).toBe(view);
});

// An empty record revision is accepted only for a check that has not started; the second row has
// the same revision with a pending check and fails.
it.each([
  [{ status: Status.NOT_STARTED, recordRevision: "" }, {}, true],
  [{ recordRevision: "" }, {}, false],
  [{ environment: "staging" }, {}, false],
  [{}, { locale: "pl" }, false],
  [{}, { text: "" }, false],
  [{}, {}, true],
])("a record with %o and the notice %o can be used: %s", (state, notice, isUsable) => {
  // The defaults form a usable record, and the row is spread last, so a refusal comes from the
  // value that the row replaces.
  const snapshot = {
    state: create(IdentityVerificationStateSchema, {
      status: Status.PENDING,
      recordRevision: "7",
      environment: "live",
      ...state,
    }),
    notice: create(IdentityVerificationNoticeSchema, { version: "1", text: "Read this", locale: "de", ...notice }),
  };
  expect(isUsableVerificationSnapshot(snapshot)).toBe(isUsable);
});

it.each([
  [new ConnectError("moved on", Code.Aborted), "changed"],
  [new ConnectError("three times", Code.ResourceExhausted), "exhausted"],
  [new ConnectError("not you", Code.PermissionDenied), "permission"],
  [new ConnectError("late", Code.DeadlineExceeded), "unavailable"],
  [new ConnectError("broken", Code.Internal), "failed"],
  [new TypeError("fetch"), "failed"],
])("%s ends as %s", (error, issue) => {
  expect(toVerificationError(error)).toMatchObject({ issue, message: `Verification ${issue}` });
  // The error passed here is still the raw one, so even Code.Aborted reads as "failed" without the
  // conversion.
  expect(verificationIssueOf(error)).toBe("failed");
});
