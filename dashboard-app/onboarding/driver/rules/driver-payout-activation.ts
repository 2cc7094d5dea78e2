/*
 * Combines the payout setup, the tax profile and the approval of the application into one set of
 * flags, and derives from it what the driver still has to provide. `driverPayoutActivation` runs
 * first, and `missingPayoutItems` reads only its result.
 */
import type { TaxProfileCase } from "#app/billing/tax";
import { type DriverPayoutSetup, isPayoutAccountSaved, isPayoutSetupComplete } from "./driver-payout-setup";

type ActivationInput = {
  payoutSetup: DriverPayoutSetup | undefined;
  /** With the payment provider, for drivers who are paid over it. */
  accountId?: string | null | undefined;
  taxProfileCase: TaxProfileCase | undefined;
  applicationApproved: boolean;
};

export type DriverPayoutActivation = ReturnType<typeof driverPayoutActivation>;

/**
 * Rejected and suspended profiles count as well: the question is whether the profile was handed
 * in, not how it fared.
 */
const SUBMITTED: readonly string[] = ["pending_verification", "verified", "rejected", "suspended"];

export const isTaxProfileSubmitted = ({ status }: Pick<TaxProfileCase, "status">): boolean =>
  SUBMITTED.includes(status);

/** What a driver has told of bank and taxes, and whether it suffices to be paid. */
export function driverPayoutActivation({
  payoutSetup,
  accountId,
  taxProfileCase,
  applicationApproved,
}: ActivationInput) {
  const { status = "draft", profile } = taxProfileCase ?? {};
  // Accepting the invoice authorization in the tax profile can stand in for accepting the terms in
  // the payout setup.
  const payoutComplete = isPayoutSetupComplete(payoutSetup, profile?.invoiceAuthorizationAccepted ?? false);
  const taxEvidenceProvided = payoutSetup?.taxEvidenceRecorded ?? false;
  // A pending verification suffices, so a driver need not wait for its outcome, but the evidence
  // must be recorded either way.
  const taxComplete = (status === "verified" || status === "pending_verification") && taxEvidenceProvided;
  return {
    accountId: accountId?.trim() || null,
    payoutChannel: payoutSetup?.channel ?? null,
    payoutAccountSaved: isPayoutAccountSaved(payoutSetup),
    payoutComplete,
    taxDetailsSaved: Boolean(profile),
    taxEvidenceProvided,
    taxProfileSubmitted: isTaxProfileSubmitted({ status }),
    taxVerificationPending: status === "pending_verification",
    taxComplete,
    complete: applicationApproved && payoutComplete && taxComplete,
  };
}

export type MissingPayoutItem = "bank_details" | "payout_terms" | "tax_details" | "tax_evidence";

/** What still keeps a driver from finishing, in the order of the cards. */
export function missingPayoutItems(activation: DriverPayoutActivation): MissingPayoutItem[] {
  // Each pair gives one item at most: the second is named only once the first is done. A saved
  // account without accepted terms and no tax profile give `payout_terms` and `tax_details`.
  // Approval and tax status are not looked at, so an empty list does not mean that `complete` is
  // true.
  const { payoutAccountSaved, payoutComplete, taxDetailsSaved, taxEvidenceProvided } = activation;
  const missing: MissingPayoutItem[] = [];
  if (!payoutAccountSaved) missing.push("bank_details");
  else if (!payoutComplete) missing.push("payout_terms");
  if (!taxDetailsSaved) missing.push("tax_details");
  else if (!taxEvidenceProvided) missing.push("tax_evidence");
  return missing;
}
