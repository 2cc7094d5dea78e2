/*
 * Turns a failed commit into a translated text and, where billing details are missing, a link to
 * the page on which to enter them. That one reason is handled first because its answer depends on
 * the list of missing codes; other reasons go through a table, and whatever the table lacks gets
 * the general failure text.
 */
import { readTmsErrorInfo, tmsBillingInvoicesPath } from "#app/plans-payments/contract";
import { organizationOverviewSettingsHref } from "#app/plans-payments/payment-method";
import { byReason } from "#app/runtime";
import type { RefusalReason } from "#sdk/errors";
import type { useTranslations } from "#ui/environment";

type Translator = ReturnType<typeof useTranslations<"billingPage.fleetSubscription.tmsContract.checkout">>;

export type TmsCommitRefusal = {
  text: string;
  /** Where the cause can be put right. */
  settingsHref?: string;
};

/**
 * The satisfies clause rejects a key that is not a known reason, while Partial allows reasons to
 * be left out.
 */
const REASONS = {
  VAT_CHECK_PENDING: "refusal.vatPending",
  BUYER_NOT_ELIGIBLE: "refusal.notEligible",
  PAYMENT_METHOD_REQUIRED: "refusal.paymentMethod",
  PRICE_LIST_CHANGED: "refusal.priceListChanged",
  TERMS_CHANGED: "refusal.termsChanged",
} as const satisfies Partial<Record<RefusalReason, string>>;

/** Says why a contract could not be concluded, and what to do about it. */
export function tmsCommitRefusal(failure: unknown, t: Translator): TmsCommitRefusal {
  const { reason = "", missing = [] } = readTmsErrorInfo(failure) ?? {};
  if (reason === "BILLING_DETAILS_INCOMPLETE") {
    // Only one link fits into the answer, so a missing email wins even when company details are
    // missing as well.
    return missing.includes("verified_billing_email")
      ? { text: t("refusal.billingEmail"), settingsHref: tmsBillingInvoicesPath({ intent: "invoice-recipients" }) }
      : { text: t("refusal.billingDetails"), settingsHref: organizationOverviewSettingsHref };
  }
  return { text: t(byReason(failure, REASONS) ?? "failed") };
}
