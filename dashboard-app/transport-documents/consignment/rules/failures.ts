import { Code, ConnectError } from "@connectrpc/connect";
import { byReason } from "#app/runtime";
import type { RefusalReason } from "#sdk/errors";

export type ConsignmentLinkFailure = "changed" | "expired" | "rateLimited" | "invalid" | "forbidden" | "unavailable";

const BY_CODE: Partial<Record<Code, ConsignmentLinkFailure>> = {
  [Code.Aborted]: "changed",
  [Code.Unauthenticated]: "expired",
  [Code.ResourceExhausted]: "rateLimited",
  [Code.InvalidArgument]: "invalid",
  [Code.FailedPrecondition]: "invalid",
  [Code.PermissionDenied]: "forbidden",
  [Code.NotFound]: "forbidden",
};

const BY_REASON: Partial<Record<RefusalReason, ConsignmentLinkFailure>> = {
  REVISION_CHANGED: "changed",
  INVITATION_EXPIRED: "expired",
  REVIEW_EXPIRED: "expired",
  CHALLENGE_EXPIRED: "expired",
  INVITATION_REVOKED: "forbidden",
  TOO_MANY_ATTEMPTS: "rateLimited",
};

/** Why a link to a note did not do what its holder wanted. */
export const classifyConsignmentLinkError = (error: unknown): ConsignmentLinkFailure =>
  byReason(error, BY_REASON) ?? BY_CODE[ConnectError.from(error).code] ?? "unavailable";

const MEMBER_REASONS = {
  REAUTHENTICATION_REQUIRED: "reauthenticate",
  VERIFICATION_FAILED: "verificationFailed",
  CHALLENGE_EXPIRED: "codeExpired",
  PHONE_MISSING: "phoneMissing",
} as const satisfies Partial<Record<RefusalReason, string>>;

/** Why an action on a note failed, as a key of `consignments.errors`. */
export function classifyConsignmentError(error: unknown) {
  const known = byReason(error, MEMBER_REASONS);
  if (known) return known;
  // What did not come from the service at all, such as an upload that broke off.
  if (!(error instanceof ConnectError)) return "unknown";
  return classifyConsignmentLinkError(error);
}

/** What pages that inspect or verify a note say when they can't show it. */
export type LinkPageFailure = "revoked" | "expired" | "unknown" | "rateLimited" | "unavailable";

const PAGE_CODES: Partial<Record<Code, LinkPageFailure>> = {
  [Code.Unauthenticated]: "expired",
  [Code.NotFound]: "unknown",
  [Code.InvalidArgument]: "unknown",
  [Code.PermissionDenied]: "unknown",
  [Code.ResourceExhausted]: "rateLimited",
};

export const classifyLinkPageFailure = (error: unknown): LinkPageFailure =>
  byReason(error, { INSPECTION_REVOKED: "revoked", INSPECTION_EXPIRED: "expired" }) ??
  PAGE_CODES[ConnectError.from(error).code] ??
  "unavailable";

/** The texts of a failure. Verification keys don't run out: there such an answer means that the key is not one. */
export function linkPageFailureKey(page: "inspect" | "verify", failure: LinkPageFailure) {
  if (failure === "rateLimited") return failure;
  const isUnknown = page === "verify" && (failure === "expired" || failure === "revoked");
  return `${page}.failure.${isUnknown ? "unknown" : failure}` as const;
}
