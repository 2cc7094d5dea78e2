/*
 * Collects the words for price lines from two translation namespaces into one object. The memo
 * keeps that object the same until a translator changes, so it can serve as a dependency
 * elsewhere.
 */
import { useMemo } from "react";
import { useSomeTranslations, useTranslations } from "#ui/environment";
import type { OrderPricingInput } from "../rules/order-pricing-view";

/** How the lines of a price are called. */
export function useOrderPricingLabels(): OrderPricingInput["labels"] {
  const tBooking = useSomeTranslations("dashboardPlaceOrder", "priceBreakdown", "cargoInsurance.title");
  const tPrice = useTranslations("orderSheet.price");
  return useMemo(
    () => ({
      transport: tBooking("priceBreakdown.transport"),
      serviceFee: tBooking("priceBreakdown.serviceFee"),
      priorityFee: tBooking("priceBreakdown.priorityFee"),
      cargoInsurance: tBooking("cargoInsurance.title"),
      extras: tPrice("extras"),
      // A function, because the discount's key is known only when the price is laid out.
      discount: (key) => tPrice(key),
    }),
    [tBooking, tPrice],
  );
}
