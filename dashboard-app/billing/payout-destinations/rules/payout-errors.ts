import { Code, ConnectError } from "@connectrpc/connect";
import { byReason, errorReasons } from "#app/runtime";
import { PAYMENTS_ERROR_DOMAIN, type RefusalReason } from "#sdk/errors";

/** The platform wants the user to have signed in a moment ago before bank details change. */
export const RECENT_AUTHENTICATION_REQUIRED_REASON = "RECENT_AUTHENTICATION_REQUIRED";

export type PayoutConflictOutcome = "conflict" | "permission" | "invalid" | "unavailable" | "failed";
export type PayoutDestinationErrorOutcome =
  PayoutConflictOutcome | "reauthenticate" | "holderMismatch" | "proofRequired";

const outcomesByReason: Partial<Record<RefusalReason, PayoutDestinationErrorOutcome>> = {
  [RECENT_AUTHENTICATION_REQUIRED_REASON]: "reauthenticate",
  ACCOUNT_HOLDER_MISMATCH: "holderMismatch",
  BANK_PROOF_REQUIRED: "proofRequired",
};

const outcomesByCode: Partial<Record<Code, PayoutConflictOutcome>> = {
  [Code.Aborted]: "conflict",
  [Code.FailedPrecondition]: "conflict",
  [Code.PermissionDenied]: "permission",
  [Code.InvalidArgument]: "invalid",
  [Code.Unavailable]: "unavailable",
  [Code.DeadlineExceeded]: "unavailable",
};

/** Why bank details could not be saved, in the words of `payoutBank.errors`. */
export function classifyPayoutDestinationError(failure: unknown): PayoutDestinationErrorOutcome {
  const error = ConnectError.from(failure);
  const outcome = byReason(error, outcomesByReason);
  if (outcome) return outcome;
  return error.code === Code.Unauthenticated ? "reauthenticate" : classifyPayoutConflictError(error);
}

/** The same where neither bank account nor sign-in can be the matter. */
export const classifyPayoutConflictError = (failure: unknown): PayoutConflictOutcome =>
  outcomesByCode[ConnectError.from(failure).code] ?? "failed";

export type PlatformTermsIssue = "changed" | "failed";

/** Why terms could not be accepted. */
export function classifyPlatformTermsError(failure: unknown): PlatformTermsIssue {
  const hasChanged = errorReasons(failure).some(
    ({ domain, reason }) => domain === PAYMENTS_ERROR_DOMAIN && reason === "PLATFORM_TERMS_CHANGED",
  );
  return hasChanged ? "changed" : "failed";
}
