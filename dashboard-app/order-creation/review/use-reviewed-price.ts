import { useDebouncedValue } from "#app/runtime";
import { PRICE_TYPING_MS, type PriceEstimate, usePriceEstimate } from "../data/use-price-estimate";
import type { PaymentPlan } from "../payment/payment-plan";
import type { OrderDraft } from "../rules/order-draft";

/** The price of the order in the review. A promo code or a cargo value is priced once it is typed. */
export function useReviewedPrice(draft: OrderDraft, payment: PaymentPlan, enabled: boolean): PriceEstimate {
  const { promoCode = "", cargoInsuranceValueCents = 0 } = draft;
  const typed = `${promoCode.trim()}|${cargoInsuranceValueCents}`;
  const settled = useDebouncedValue(typed, PRICE_TYPING_MS);
  const isTyping = typed !== settled;
  const [settledCode = "", settledCents = ""] = settled.split(/\|(?=\d+$)/);
  const price = usePriceEstimate(
    { ...draft, promoCode: settledCode, cargoInsuranceValueCents: Number(settledCents) },
    { paymentMethod: payment.quotePaymentMethod, billingMode: payment.billingMode },
    { enabled },
  );
  return isTyping && price.state.kind !== "incomplete"
    ? { ...price, state: { kind: "loading", isReady: false } }
    : price;
}
