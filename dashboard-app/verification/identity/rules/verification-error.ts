/*
 * Reduces whatever a failed identity check throws to one error class whose issue tells a screen
 * how to go on. Connect codes are looked up in a table, and whatever has no entry there ends as
 * "failed".
 */
import { Code, ConnectError } from "@connectrpc/connect";

/** `changed`: start over with what is true now. `unavailable`: try again later. */
export type VerificationIssue = "changed" | "exhausted" | "permission" | "unavailable" | "failed" | "camera";

/** How every failure of an identity check ends. */
export class VerificationError extends Error {
  override readonly name = "VerificationError";
  constructor(readonly issue: VerificationIssue) {
    super(`Verification ${issue}`);
  }
}

const ISSUES: Partial<Record<Code, VerificationIssue>> = {
  [Code.Aborted]: "changed",
  [Code.FailedPrecondition]: "changed",
  [Code.ResourceExhausted]: "exhausted",
  [Code.Unauthenticated]: "permission",
  [Code.PermissionDenied]: "permission",
  [Code.Unavailable]: "unavailable",
  [Code.DeadlineExceeded]: "unavailable",
};

export function toVerificationError(error: unknown): VerificationError {
  // Keeps the issue of an error that was converted before, so converting twice changes nothing.
  if (error instanceof VerificationError) return error;
  return new VerificationError(ISSUES[ConnectError.from(error).code] ?? "failed");
}

/**
 * Does not convert: a raw ConnectError gives "failed" here whatever its code, so it has to pass
 * through toVerificationError first.
 */
export const verificationIssueOf = (error: unknown): VerificationIssue =>
  error instanceof VerificationError ? error.issue : "failed";
