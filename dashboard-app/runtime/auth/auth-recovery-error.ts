/*
 * Gives each known reason for an auth failure its Connect code and message, and finds the reason
 * again in a caught value. The keys of the table are also the type of the reasons, so a new one is
 * added only there.
 */
import { Code, ConnectError } from "@connectrpc/connect";

const AUTH_FAILURES = {
  "session-absent": { code: Code.Unauthenticated, message: "The dashboard session is no longer active" },
  "missing-active-organization": { code: Code.FailedPrecondition, message: "No active workspace is selected" },
  "auth-check-unavailable": {
    code: Code.Unavailable,
    message: "The authentication service is temporarily unavailable",
  },
  "token-unavailable": { code: Code.Unavailable, message: "Workspace credentials are temporarily unavailable" },
  "service-rejected-fresh-token": {
    code: Code.Unauthenticated,
    message: "The service rejected refreshed workspace credentials",
  },
};

export type AuthFailureReason = keyof typeof AUTH_FAILURES;

/** Says why nothing can be asked of the platform in this user's name. Transports pass on only what is called `ConnectError`. */
export class DashboardAuthRecoveryError extends ConnectError {
  readonly authFailureReason: AuthFailureReason;

  constructor(reason: AuthFailureReason, cause?: unknown) {
    const { message, code } = AUTH_FAILURES[reason];
    // The two gaps are the metadata and the details; `ConnectError` takes the cause fifth.
    super(message, code, undefined, undefined, cause);
    this.authFailureReason = reason;
  }
}

export function readAuthFailureReason(value: unknown): AuthFailureReason | null {
  // Goes by the field and not by `instanceof`, so a plain object that carries a known reason
  // counts too.
  const reason = (value as Partial<DashboardAuthRecoveryError> | null | undefined)?.authFailureReason;
  // `hasOwn` keeps out inherited names such as `toString`.
  return typeof reason === "string" && Object.hasOwn(AUTH_FAILURES, reason) ? reason : null;
}

export function isAuthRecoveryError(value: unknown): boolean {
  return readAuthFailureReason(value) !== null;
}
