import { Code, ConnectError } from "@connectrpc/connect";
import { FetchNetworkError } from "../network/fetch-network-error";
import { HostStreamError } from "../network/host-stream";

/** `transient`: try again. `expected`: say what is wrong. `defect`: nobody foresaw this. */
export type ClientErrorClass = "transient" | "expected" | "defect";

const EXPECTED_CODES: readonly Code[] = [
  Code.InvalidArgument,
  Code.NotFound,
  Code.AlreadyExists,
  Code.PermissionDenied,
  Code.FailedPrecondition,
  Code.OutOfRange,
];
const TRANSIENT_CODES: readonly Code[] = [
  Code.Canceled,
  Code.DeadlineExceeded,
  Code.ResourceExhausted,
  Code.Aborted,
  Code.Unavailable,
  Code.Unauthenticated,
];
const UNANSWERED_CODES: readonly Code[] = [
  Code.Canceled,
  Code.Unknown,
  Code.DeadlineExceeded,
  Code.Internal,
  Code.Unavailable,
  Code.DataLoss,
];
/** What the service itself says no with. After `AlreadyExists`, what is there may be what was wanted. */
const REFUSAL_CODES: readonly Code[] = [
  Code.InvalidArgument,
  Code.NotFound,
  Code.PermissionDenied,
  Code.FailedPrecondition,
  Code.OutOfRange,
  Code.Aborted,
];
const TRANSIENT_STATUSES = [0, 401, 408, 429, 502, 503, 504];

/** An answer that doesn't fit what was asked. What was known before holds no longer, and the next try may bring the right one. */
export class UnfittingAnswerError extends Error {
  override readonly name = "UnfittingAnswerError";
}

export function classifyClientError(
  error: unknown,
  { isTransient = () => false }: { isTransient?: (error: unknown) => boolean } = {},
): ClientErrorClass {
  const chain = toCauseChain(error);
  if (chain.some((link) => link instanceof FetchNetworkError || isTransient(link))) return "transient";
  for (const link of chain) {
    const found = classifyLink(link);
    if (found) return found;
  }
  return "defect";
}

/**
 * Whether the platform may have done what it was asked for. Else it has said no: `Aborted` and `ResourceExhausted` are
 * refusals too, though one may try again.
 */
export const isUnanswered = (error: unknown): boolean =>
  toCauseChain(error).some((link) => {
    if (link instanceof ConnectError) return UNANSWERED_CODES.includes(link.code);
    const { status } = Object(link);
    if (typeof status === "number") return status === 0 || status === 408 || status >= 500;
    return link instanceof FetchNetworkError || classifyLink(link) === "transient";
  });

/** What the library says of an answer that is not the service's, such as the page of a proxy. */
const foreignAnswer = /^HTTP \d+$/;

/**
 * Whether somebody was turned away before the platform looked at what he wants: not signed in, with too many requests, or by a
 * machine on the way, which gives no reason as the platform does.
 */
export const isTurnedAway = (error: unknown): boolean =>
  toCauseChain(error).some((link) => {
    if (link instanceof ConnectError) {
      return [Code.Unauthenticated, Code.ResourceExhausted].includes(link.code) || foreignAnswer.test(link.rawMessage);
    }
    const { status, code } = Object(link);
    return [401, 429].includes(status) || ([403, 404].includes(status) && code === undefined);
  });

/** Marks the answer to a call that names its attempt. Also where the browser has sent it once more by itself, it is the first one. */
export const FIRST_ANSWER = "x-first-answer";

/** Whether nothing was done, whatever a record shows. */
export const isFinalRefusal = (error: unknown): boolean =>
  toCauseChain(error).some(
    (link) => link instanceof ConnectError && REFUSAL_CODES.includes(link.code) && link.metadata.has(FIRST_ANSWER),
  );

/** Whether nothing was heard of the platform for as long as a request may take. */
export const isTimeUp = (error: unknown): boolean =>
  toCauseChain(error).some((link) =>
    link instanceof ConnectError ? link.code === Code.DeadlineExceeded : Object(link).name === "TimeoutError",
  );

/** Whether the platform has the record no longer, or no longer for this user. */
export const isGone = (error: unknown): boolean =>
  [Code.NotFound, Code.PermissionDenied].includes(ConnectError.from(error).code);

/** Whether a request was only cut because its session ended, as when somebody switches to another workspace. */
export const isCutWithSession = (error: unknown): boolean =>
  toCauseChain(error).some(
    (link) =>
      (link instanceof ConnectError && link.code === Code.Canceled) ||
      (link instanceof HostStreamError && link.code === "session_changed") ||
      (link instanceof Error && link.message.endsWith("session changed")),
  );

/** An error, and what has led to it. */
export function toCauseChain(error: unknown): unknown[] {
  const chain = new Set<unknown>();
  let link = error;
  while (link !== undefined && link !== null && !chain.has(link)) {
    chain.add(link);
    link = link instanceof Error ? link.cause : undefined;
  }
  return [...chain];
}

function classifyLink(link: unknown): ClientErrorClass | undefined {
  if (link instanceof ConnectError) {
    if (EXPECTED_CODES.includes(link.code)) return "expected";
    const isFailedFetch = link.code === Code.Unknown && link.cause instanceof TypeError;
    return isFailedFetch || TRANSIENT_CODES.includes(link.code) ? "transient" : "defect";
  }
  if (typeof link !== "object" || link === null) return undefined;
  const { isOffline, isTimeout, name, status } = link as Record<string, unknown>;
  if (isOffline === true || isTimeout === true || name === "TimeoutError") return "transient";
  if (typeof status !== "number") return undefined;
  if (TRANSIENT_STATUSES.includes(status)) return "transient";
  return status >= 400 && status <= 499 ? "expected" : "defect";
}
