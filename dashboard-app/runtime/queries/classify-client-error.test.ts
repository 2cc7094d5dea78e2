/*
 * Pins down how errors are sorted, which of them a query retries, and which merely mark the end of
 * a session. Kind and retry are checked side by side because neither follows from the other:
 * `Unauthenticated` is transient yet not retried, and a plain error is a defect yet retried.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { DashboardApiError } from "../network/dashboard-json";
import { FetchNetworkError } from "../network/fetch-network-error";
import { HostStreamError } from "../network/host-stream";
import { classifyClientError, isCutWithSession } from "./classify-client-error";
import { isNonRetryableQueryError } from "./query-defaults";

const connect = (code: Code, cause?: unknown) => new ConnectError("x", code, undefined, undefined, cause);
const cyclic = new Error("x");
// `toCauseChain` stops at a link it has already seen, so this error gives a chain of one and ends
// as a defect.
cyclic.cause = cyclic;

// `Code.Internal` alone would be a defect, but a `FetchNetworkError` anywhere in the chain is
// looked for first and makes it transient. `Code.Unknown` needs a `TypeError` as its direct cause
// for the same result.
it.each([
  ["404", new DashboardApiError("x", 404), "expected", false],
  ["503", new DashboardApiError("x", 503), "transient", true],
  ["unauthenticated", connect(Code.Unauthenticated), "transient", false],
  ["unimplemented", connect(Code.Unimplemented), "defect", false],
  ["no network below", connect(Code.Internal, new FetchNetworkError("x")), "transient", true],
  ["a failed fetch", connect(Code.Unknown, new TypeError("x")), "transient", true],
  ["a cause with 429", new Error("x", { cause: { status: 429 } }), "transient", true],
  ["a plain error", new Error("x"), "defect", true],
  ["a cycle", cyclic, "defect", true],
] as const)("%s is %s", (_, error, kind, isRetried) => {
  expect(classifyClientError(error)).toBe(kind);
  expect(isNonRetryableQueryError(error)).toBe(!isRetried);
});

// The first case is recognised by the end of its message, since its code is not `Canceled`. The
// third ends in "scope changed" and is recognised by its code alone.
it.each([
  [ConnectError.from(new Error("Desktop network session changed")), true],
  [new ConnectError("left", Code.Canceled), true],
  [new HostStreamError("session_changed", "The desktop session scope changed"), true],
  [new HostStreamError("request_limit", "Too many requests"), false],
  [new ConnectError("down", Code.Unavailable), false],
])("tells a request that ended with its session from a failure: %s", (error, isCut) => {
  expect(isCutWithSession(error)).toBe(isCut);
});
