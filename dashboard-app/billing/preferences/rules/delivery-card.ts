/*
 * Turns the payment service's readiness answer into one state, with the card and agreement that a
 * page may show. Card and agreement are checked separately, then ready and reason together choose
 * the state. An answer that contradicts itself or lacks a usable card ends as unavailable instead
 * of throwing.
 */
import {
  type DeliveryPaymentAgreement,
  type GetOrganizationDeliveryBillingReadinessResponse,
  DeliveryBillingReadinessStatus as Reason,
} from "#sdk/gen/payments/v1/checkout_pb";

export type PaymentAgreement = Pick<DeliveryPaymentAgreement, "version" | "displayText" | "termsUrl" | "termsVersion">;
export type DeliveryCard = { brand: string; last4: string; expMonth: number; expYear: number };

/** The card from which an organization's deliveries are paid, as a page shows it. */
export type DeliveryCardView = {
  agreement: PaymentAgreement | null;
  /**
   * Set just for ready, expired and action_required.
   */
  card: DeliveryCard | null;
  state: "ready" | "missing" | "expired" | "action_required" | "unavailable";
};

type Readiness = Pick<
  GetOrganizationDeliveryBillingReadinessResponse,
  "ready" | "reason" | "paymentMethod" | "paymentAgreement"
>;

export function deliveryCardView(readiness: Readiness | null | undefined): DeliveryCardView {
  if (!readiness) return { agreement: null, card: null, state: "unavailable" };
  const agreement = agreementOf(readiness);
  const card = cardOf(readiness);
  const { ready, reason } = readiness;
  // Decided before the card is looked at, so a card that came along is dropped.
  if (!ready && reason === Reason.PAYMENT_METHOD_MISSING) return { agreement, card: null, state: "missing" };
  if (card) {
    if (ready && reason === Reason.READY) return { agreement, card, state: "ready" };
    if (!ready && reason === Reason.CARD_EXPIRED) return { agreement, card, state: "expired" };
    if (!ready && reason === Reason.PAYMENT_METHOD_REQUIRES_ACTION)
      return { agreement, card, state: "action_required" };
  }
  // Reached without a usable card, or when ready and reason disagree, as with ready true and
  // CARD_EXPIRED. The agreement is still passed on.
  return { agreement, card: null, state: "unavailable" };
}

function agreementOf({ paymentAgreement }: Readiness): PaymentAgreement | null {
  const agreement = {
    version: paymentAgreement?.version.trim() ?? "",
    displayText: paymentAgreement?.displayText.trim() ?? "",
    termsUrl: paymentAgreement?.termsUrl.trim() ?? "",
    termsVersion: paymentAgreement?.termsVersion.trim() ?? "",
  };
  // All or nothing: a termsVersion of " " trims to empty text and makes the whole agreement null.
  return Object.values(agreement).every(Boolean) ? agreement : null;
}

function cardOf({ paymentMethod }: Readiness): DeliveryCard | null {
  const brand = paymentMethod?.brand.trim();
  // "4242" passes and "42a2" does not. The expiry date is not tested here, since reason tells
  // whether the card has expired.
  if (!paymentMethod || !brand || !/^\d{4}$/.test(paymentMethod.last4)) return null;
  return { brand, last4: paymentMethod.last4, expMonth: paymentMethod.expMonth, expYear: paymentMethod.expYear };
}

/** Whether the provider has named the setup that it confirmed. */
export const isSetupIntentId = (id: string): boolean => /^seti_\w{1,250}$/.test(id);
