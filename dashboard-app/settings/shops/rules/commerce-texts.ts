/*
 * Turns the codes and states of a shop's order into translated texts about its issue, its funding
 * and its settlement. Tables map the platform's values to translation keys, and the functions hand
 * the chosen key to the translator they are given. Only the settlement text carries amounts,
 * formatted for the given locale.
 */
import { formatMoney } from "#app/runtime";
import type { useTranslations } from "#ui/environment";
import { type CommerceOperation, SHOP_PROVIDERS } from "./commerce-operations";

type Translator = ReturnType<typeof useTranslations<"settingsPage.commerceOperations">>;

const ISSUES = {
  activation_action_required: "activationActionRequired",
  payment_pending: "paymentPending",
  cancellation_action_required: "cancellationActionRequired",
  payment_processing: "paymentProcessing",
  activation_syncing: "activationSyncing",
  payment_released: "paymentReleased",
  payment_partially_refunded: "paymentPartiallyRefunded",
  payment_authentication_required: "paymentAuthenticationRequired",
  payment_method_update_required: "paymentMethodUpdateRequired",
  payment_support_required: "paymentSupportRequired",
} as const;

/**
 * Checking own properties keeps inherited names such as toString from passing as known codes. The
 * type guard then allows the table to be indexed without a cast.
 */
const isKnownIssue = (code: string | null): code is keyof typeof ISSUES => code !== null && Object.hasOwn(ISSUES, code);

/** What is wrong with a shop's order, in the platform's own words where there is no text for it. */
export function commerceIssueText({ issueCode, issueMessage, provider }: CommerceOperation, t: Translator) {
  // This code is handled apart from the table because its text needs the provider's display name.
  if (issueCode === "import_failed") return t("issue.importFailed", { provider: SHOP_PROVIDERS[provider] });
  // An unknown or null code gives the platform's message, which may itself be null.
  return isKnownIssue(issueCode) ? t(`issue.${ISSUES[issueCode]}`) : issueMessage;
}

const FUNDING = {
  not_started: "notStarted",
  processing: "processing",
  action_required: "authenticationRequired",
  payment_method_required: "cardRequired",
  declined: "declined",
  authorized: "authorized",
  terminal: "closed",
} as const;

/** Whether the money for a delivery is there. */
export function commerceFundingText({ payment, trovelaOrderId }: CommerceOperation, t: Translator): string {
  // An existing payment decides the text alone; the order id counts only when there is none.
  if (payment) return t(`funding.${FUNDING[payment.authorizationState]}`);
  return t(trovelaOrderId ? "funding.syncing" : "funding.notCreated");
}

const SETTLEMENT = {
  not_started: "notStarted",
  authorization_held: "held",
  capture_pending: "capturePending",
  release_pending: "releasePending",
  released: "released",
  refund_pending: "refundPending",
} as const;

/** What became of the money. */
export function commerceSettlementText({ payment }: CommerceOperation, t: Translator, locale: string): string {
  if (!payment) return t("settlement.notAvailable");
  const format = ({ amountCents, currency }: typeof payment.amountCaptured) =>
    formatMoney(amountCents, currency, locale);
  // Both amounts are prepared first because a partial refund shows them together. Each is
  // formatted with its own currency.
  const [captured, refunded] = [format(payment.amountCaptured), format(payment.amountRefunded)];
  const { settlementState: state } = payment;
  if (state === "captured") return t("settlement.captured", { amount: captured });
  if (state === "partially_refunded") return t("settlement.partiallyRefunded", { captured, refunded });
  if (state === "refunded") return t("settlement.refunded", { amount: refunded });
  // The returns above narrow the state to the six in the table, so a newly added state without a
  // text here does not compile.
  return t(`settlement.${SETTLEMENT[state]}`);
}
