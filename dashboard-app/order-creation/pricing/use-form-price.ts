import { platformDate } from "#app/runtime";
import { type PriceEstimate, usePriceEstimate, useTypedPromoCode } from "../data/use-price-estimate";
import { usePaymentPlan } from "../payment/use-payment-plan";
import { declaredInsuranceValueCents } from "../rules/cargo-insurance";
import { enteredPickup } from "../rules/form-draft";
import type { OrderDraft } from "../rules/order-draft";
import type { PlaceOrderExtras } from "../rules/place-order-extras";

type PricedForm = Parameters<typeof enteredPickup>[0] & {
  selectedVehicle: string | null;
  extras: PlaceOrderExtras;
  cargoInsurance: Parameters<typeof declaredInsuranceValueCents>[0];
};

/** The price of the order that a customer is typing. The review asks in the same words and so keeps the price. */
export function useFormPrice(form: PricedForm, draft: OrderDraft | null, options: { enabled: boolean }): PriceEstimate {
  const { plan, isSettled, hasFailed, retry } = usePaymentPlan(draft);
  const promoCode = useTypedPromoCode(draft);
  const cargoInsuranceValueCents = declaredInsuranceValueCents(form.cargoInsurance);
  const price = usePriceEstimate(
    {
      stops: form.stops,
      vehicleTypeId: form.selectedVehicle,
      extras: form.extras,
      scheduledAt: enteredPickup(form, platformDate()).toISOString(),
      ...(promoCode && { promoCode }),
      cargoInsuranceValueCents,
    },
    { paymentMethod: plan.quotePaymentMethod, billingMode: plan.billingMode },
    { enabled: options.enabled && isSettled },
  );
  if (!hasFailed || price.state.kind === "incomplete") return price;
  // What an order costs depends on how it is paid: that has to be read first.
  return {
    ...price,
    state: { kind: "error", isReady: false },
    refresh: () => retry().then(() => undefined),
  };
}
