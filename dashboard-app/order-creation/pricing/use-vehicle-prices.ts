/*
 * Prices one route for many vehicle types side by side and returns formatted amounts by type id.
 * Each type first gets its own input, and those without one drop out; the rest are queried
 * together, and the results find their type again by position. Nothing is asked before the payment
 * plan is settled, since the plan is part of the input.
 */
import { useQueries } from "@tanstack/react-query";
import { formatMoney, platformDate } from "#app/runtime";
import { useLocale } from "#ui/environment";
import { priceQuery, useTypedPromoCode } from "../data/use-price-estimate";
import { usePaymentPlan } from "../payment/use-payment-plan";
import { enteredPickup } from "../rules/form-draft";
import type { OrderDraft } from "../rules/order-draft";
import { emptyPlaceOrderExtras } from "../rules/place-order-extras";
import { buildEstimateInput } from "../rules/price-estimate";
import { type QuoteSnapshot, quotedAmountCents } from "../rules/quote";

type PricedRoute = Parameters<typeof enteredPickup>[0];

/** What the route costs with each vehicle type, by its id. A type without a price is left out. */
export function useVehiclePrices(
  route: PricedRoute,
  draft: OrderDraft | null,
  { vehicleTypeIds, enabled }: { vehicleTypeIds: readonly string[]; enabled: boolean },
): ReadonlyMap<string, string> {
  const locale = useLocale();
  const { plan, isSettled } = usePaymentPlan(draft);
  const promoCode = useTypedPromoCode(draft);
  const requestedServiceTime = enteredPickup(route, platformDate()).toISOString();
  const priced = vehicleTypeIds.flatMap((vehicleTypeId) => {
    const input = buildEstimateInput({
      stops: route.stops,
      vehicleTypeId,
      // Other vehicles may not offer the extras that are chosen.
      extras: emptyPlaceOrderExtras(),
      paymentMethod: plan.quotePaymentMethod,
      billingMode: plan.billingMode,
      requestedServiceTime,
      ...(promoCode && { promoCode }),
    });
    // An empty list makes flatMap skip the type, so priced may be shorter than vehicleTypeIds.
    return input ? [{ vehicleTypeId, input }] : [];
  });
  const results = useQueries({
    queries: priced.map(({ input }) => ({
      ...priceQuery(input),
      enabled: enabled && isSettled,
      // Keeps the earlier quote in view while a changed input is being priced.
      placeholderData: (previous: QuoteSnapshot | undefined) => previous,
    })),
  });
  return new Map(
    results.flatMap(({ data }, index) => {
      const cents = data && quotedAmountCents(data);
      // Results come in the order of priced, not of vehicleTypeIds: if "b" of a, b, c has no
      // input, result 1 belongs to "c".
      const id = priced[index]?.vehicleTypeId;
      // An amount of 0 is dropped just like a missing one.
      return cents && id ? [[id, formatMoney(cents, data.currency || "EUR", locale)]] : [];
    }),
  );
}
