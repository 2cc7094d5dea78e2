/*
 * Gives back a function that builds the pricing view of one order for a fixed viewer. For each
 * order it first asks for the viewer's policy and then turns that into the flags which the view is
 * built with.
 */
import { useCallback } from "react";
import {
  buildOrderPricingView,
  isFleetInternalOrder,
  normalizePriorityFeeConfig,
  type OrderPricingInput,
  type OrderPricingView,
  useOrderPricingLabels,
} from "#app/orders";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useLocale } from "#ui/environment";
import { type OrderViewer, policyFor } from "./use-order-viewer";

type OrderPricing = (order: Order, more?: Pick<OrderPricingInput, "internalOps" | "catalogExtras">) => OrderPricingView;

/** Tells what an order costs or earns, as far as the viewer may know. */
export function useOrderPricing(viewer: OrderViewer): OrderPricing {
  const labels = useOrderPricingLabels();
  const locale = useLocale();
  // The function stays the same while viewer, labels and locale do, so callers can list it among
  // their dependencies.
  return useCallback(
    (order, more) => {
      // Worked out per order, since the same viewer may own one order in a list and not the next.
      const policy = policyFor(order, viewer);
      return buildOrderPricingView({
        order,
        ...more,
        isInternalOrder: isFleetInternalOrder(order),
        showCustomerFareSection: policy.canViewCustomerFare,
        canViewCarrierPrice: policy.kind !== "fleet-driver",
        canViewInternalBilling: policy.canViewInternalBilling,
        buyPriceVisible: viewer.buyPriceVisible,
        viewerOrganizationId: viewer.organizationId,
        maximumPriorityFeeCents: normalizePriorityFeeConfig(order.priorityFeeSettings).maxFeeCents,
        labels,
        locale,
      });
    },
    [viewer, labels, locale],
  );
}
