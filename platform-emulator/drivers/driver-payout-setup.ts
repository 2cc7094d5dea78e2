/*
 * Sums up how far an organization has come with what it needs to be paid, from its destinations,
 * its accepted terms and its tax evidence.
 */
import { PayoutDestinationStatus } from "#sdk/gen/payments/v1/payout_destination_pb";
import { TaxEvidenceStatus } from "#sdk/gen/payments/v1/tax_evidence_pb";
import { acceptedTermsKey, platformTermsVersion } from "../admission/readiness";
import { newestDestinations, settleReview } from "../admission/review";
import type { Backend } from "../backend";
import { connectAccountOf } from "../payments/connect-accounts";

/**
 * Evidence counts from the moment it is handed in, not from its approval.
 */
const HANDED_IN = [TaxEvidenceStatus.SCAN_PENDING, TaxEvidenceStatus.PENDING_REVIEW, TaxEvidenceStatus.APPROVED];

/** How a driver's own company is paid, as far as it has said. */
export function payoutSetupOf(backend: Backend, organizationId: string) {
  // Has to come first, so that a review that is due is settled before the statuses below are read.
  settleReview(backend, organizationId);
  const { store } = backend;
  const [latest] = newestDestinations(backend, organizationId);
  const isVerified = latest?.status === PayoutDestinationStatus.VERIFIED;
  // Only the newest destination decides about the account. Terms count if the accepted version is
  // the current one, so a new version asks for acceptance again. Evidence has to match the current
  // tax profile as well.
  return {
    channel: connectAccountOf(store, organizationId) ? "stripe_connect" : "sepa",
    payoutAccount: latest ? (isVerified ? "complete" : "pending_review") : "missing",
    termsAccepted: store.values.get(acceptedTermsKey(organizationId)) === platformTermsVersion(backend),
    taxEvidenceRecorded: store.taxEvidence
      .list(organizationId)
      .some(({ status, matchesCurrentProfile }) => matchesCurrentProfile && HANDED_IN.includes(status)),
  };
}
