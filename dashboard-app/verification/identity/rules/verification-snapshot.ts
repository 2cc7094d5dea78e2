import {
  type IdentityVerificationNotice,
  type IdentityVerificationState,
  IdentityVerificationStatus as Status,
} from "#sdk/gen/payments/v1/identity_verification_pb";
import { VerificationError } from "./verification-error";

/** Where an identity check stands, with the notice that applies to it. */
export type IdentityVerificationSnapshot = {
  state: IdentityVerificationState;
  notice: IdentityVerificationNotice;
};

/** What a screen shows for a check. `checking`: handed in, and the result is outstanding. */
export type IdentityVerificationView =
  "start" | "preparing" | "unavailable" | "continue" | "checking" | "verified" | "retry" | "support" | "review";

export function identityVerificationView({
  status,
  sessionUnavailable,
  retryAvailable,
}: IdentityVerificationState): Exclude<IdentityVerificationView, "checking"> {
  switch (status) {
    case Status.NOT_STARTED:
      return "start";
    case Status.CREATING:
      return sessionUnavailable ? "unavailable" : "preparing";
    case Status.PENDING:
      return "continue";
    case Status.PROVIDER_APPROVED:
      return "verified";
    case Status.DECLINED:
    case Status.EXPIRED:
      return retryAvailable ? "retry" : "support";
    default:
      return "review";
  }
}

/** The same for somebody who may have handed in a check a moment ago. */
export function submittedVerificationView(
  state: IdentityVerificationState,
  submitted: boolean,
): IdentityVerificationView {
  const view = identityVerificationView(state);
  return submitted && view === "continue" ? "checking" : view;
}

/** Only such a record may be shown and started from. */
export function isUsableVerificationSnapshot(snapshot: Partial<IdentityVerificationSnapshot>): boolean {
  const { state, notice } = snapshot;
  if (!state || !notice) return false;
  const isNamed = state.recordRevision !== "" || state.status === Status.NOT_STARTED;
  const isKnown = ["sandbox", "live"].includes(state.environment) && ["en", "de"].includes(notice.locale);
  return isNamed && isKnown && notice.version !== "" && notice.text !== "";
}

export function toVerificationSnapshot(
  state: IdentityVerificationState | undefined,
  notice: IdentityVerificationNotice | undefined,
): IdentityVerificationSnapshot {
  if (!state || !notice || !isUsableVerificationSnapshot({ state, notice })) throw new VerificationError("unavailable");
  return { state, notice };
}
