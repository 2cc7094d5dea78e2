/*
 * Reduces what is known about a driver's payouts to one state that the wallet can act on. The
 * outer function settles bank payees and gaps in the facts, then hands the rest to the full rules,
 * which return at the first match, so their order is part of the meaning. When only the terms are
 * due, a small helper decides from acceptance and sync. Whether the setup is still pending is a
 * separate yes or no question that does not go through these states.
 */
import {
  type DriverOnboardingSession,
  type DriverPayoutSetup,
  driverPayoutDraftState,
  isPayoutSetupAwaitingReview,
} from "#app/onboarding/driver";
import { PayoutDestinationSyncStatus } from "#sdk/gen/payments/v1/payout_destination_pb";

export type PayoutReadinessState =
  | "needs_payout_setup"
  | "payout_pending_review"
  | "payout_support_required"
  | "payout_terms_required"
  | "payout_terms_updating"
  | "payout_action_required"
  | "payout_ready";

/** What the payment provider still wants to know. */
export type PayoutRequirements = {
  syncErrorCode?: string | null | undefined;
  requirements: {
    entries: { category: string; status: string }[];
    pendingVerification: string[];
    errorCodes: string[];
    errorDetails: { requirement: string }[];
  };
};

export type PayoutTerms = { accepted: boolean; sync: PayoutDestinationSyncStatus };

type Facts = {
  session: Pick<DriverOnboardingSession, "draft" | "submitted"> | null | undefined;
  requirements: PayoutRequirements | undefined;
  detailsSubmitted: boolean;
  payoutsEnabled: boolean;
  payoutsDisabledReason: string;
  setup: DriverPayoutSetup | null | undefined;
  terms: PayoutTerms | undefined;
};

/**
 * Entries with any other status do not count as due.
 */
const DUE = ["currently_due", "past_due"];
const UNDER_REVIEW = ["under_review", "requirements.pending_verification"];

const isNamed = (text: string) => text.trim() !== "";
/**
 * A setup that is not known counts as settled too, so that nobody is sent to set up payouts merely
 * because the answer has not arrived.
 */
const isSettled = (setup: DriverPayoutSetup | null | undefined) =>
  !setup || setup.payoutAccount === "complete" || setup.payoutAccount === "unavailable";

/** Where somebody stands who has to accept the terms, and nothing else. */
function termsState({ accepted, sync }: PayoutTerms): PayoutReadinessState {
  if (!accepted) return "payout_terms_required";
  if (sync === PayoutDestinationSyncStatus.PENDING) return "payout_terms_updating";
  // Accepted and synced, yet still asked for: the provider has to catch up, so the driver waits.
  // Any other sync status needs support.
  return sync === PayoutDestinationSyncStatus.SYNCED ? "payout_pending_review" : "payout_support_required";
}

/** What keeps a driver from being paid; the first that applies counts. */
export function resolvePayoutReadiness(facts: Facts): PayoutReadinessState {
  const { session, setup, terms, detailsSubmitted, payoutsEnabled } = facts;
  if (!isSettled(setup)) return isPayoutSetupAwaitingReview(setup) ? "payout_pending_review" : "needs_payout_setup";

  const reason = facts.payoutsDisabledReason.trim();
  // A reason counts only while payouts are off. "under_review" lacks the prefix checked below and
  // would end at support if it were not caught first. Other reasons with the prefix fall through,
  // because the entries say more exactly what is due.
  if (!payoutsEnabled && reason) {
    if (UNDER_REVIEW.includes(reason)) return "payout_pending_review";
    if (!reason.startsWith("requirements.")) return "payout_support_required";
  }

  const {
    entries = [],
    pendingVerification = [],
    errorCodes = [],
    errorDetails = [],
  } = facts.requirements?.requirements ?? {};
  const due = entries.filter(({ status }) => DUE.includes(status));
  // One category other than bank or terms is enough for support, even if the driver could settle
  // the rest himself.
  if (due.some(({ category }) => category !== "payout_bank" && category !== "tos")) return "payout_support_required";
  // The length is checked because "every" is true for an empty list. Terms that are due together
  // with the bank, or without known terms facts, lead to the general action state below.
  if (terms && due.length > 0 && due.every(({ category }) => category === "tos")) return termsState(terms);

  const drafts = [session?.draft, session?.submitted ?? undefined].map((draft) => driverPayoutDraftState(draft));
  // Either draft is enough. This later tells a driver who waits from one who has not started.
  const hasBegun = drafts.some(
    ({ hasSavedPayout, hasPersistedOrSyncedPayout }) => hasSavedPayout || hasPersistedOrSyncedPayout,
  );
  const isVerifying = pendingVerification.some(isNamed);
  // Blank codes are dropped, so an empty string does not call for action.
  const errors = [...errorCodes, ...errorDetails.map(({ requirement }) => requirement)].filter(isNamed);
  // Everything that is due here has a known category.
  if (due.length > 0 || errors.length > 0) return "payout_action_required";
  // A sync error holds back even an account whose flags allow payouts. Verification does so only
  // once the driver has begun; otherwise the next line can still say ready.
  if (isNamed(facts.requirements?.syncErrorCode ?? "") || (hasBegun && isVerifying)) return "payout_pending_review";
  if (detailsSubmitted && payoutsEnabled) return "payout_ready";
  return hasBegun || isVerifying ? "payout_pending_review" : "needs_payout_setup";
}

/** The same while some of it is not known yet, or cannot be. */
export function payoutReadiness(facts: Facts & { accountId: string | null; requirementsFailed: boolean }) {
  const { setup, terms, accountId, requirements, requirementsFailed } = facts;
  // Who is paid on a bank account has none at the payment provider; only the terms can be missing.
  if (setup?.channel === "sepa" && setup.payoutAccount === "complete" && terms) {
    // Ready has to be tested first, because the helper answers accepted and synced terms with a
    // review.
    return terms.accepted && terms.sync === PayoutDestinationSyncStatus.SYNCED ? "payout_ready" : termsState(terms);
  }
  const isUnknown = !accountId || !requirements || requirementsFailed;
  // The full rules would take absent requirements for "nothing is due". An unsettled setup may
  // still go there, since their first check needs only the setup.
  return isSettled(setup) && isUnknown ? "payout_pending_review" : resolvePayoutReadiness(facts);
}

type Account = { payoutsEnabled: boolean; detailsSubmitted: boolean };

/** Whether somebody who may drive cannot be paid yet. */
export function isPayoutSetupPending(setup: DriverPayoutSetup | null | undefined, account: Account): boolean {
  if (!setup) return false;
  // This channel goes by the account's two flags, the others by the setup itself.
  if (setup.channel === "stripe_connect") return !account.payoutsEnabled || !account.detailsSubmitted;
  return setup.payoutAccount !== "complete" || !setup.termsAccepted;
}
