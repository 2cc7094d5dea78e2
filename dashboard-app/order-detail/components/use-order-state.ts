import {
  isFleetInternalOrder,
  isOrderAwaitingOnlinePayment,
  isOrderOwnedBy,
  isSettledByFleet,
  type OrderDetailPresentationInput,
  orderDetailPresentation,
  orderExecutionOutcome,
  orderStatusKeyOfEnum,
  pickupTimingBucket,
  resolveOrderHandling,
} from "#app/orders";
import { contractorEngagementState, isClaimedBy } from "#app/orders/carriers";
import { platformDate } from "#app/runtime";
import type { InternalOrderDispatchView } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { type Order, OrderVisibility } from "#sdk/gen/orders/v1/order_pb";
import { useSomeTranslations } from "#ui/environment";

type MarketplaceStage = Pick<OrderDetailPresentationInput, "lifecycleContext" | "pickupTimingBucket">;

/** A carrier wants to know of an order on the marketplace when it begins, not how the search for a driver goes. */
export function marketplaceStage(order: Order, carrierId: string): MarketplaceStage {
  const isOffer = order.visibility === OrderVisibility.MARKETPLACE && !order.assignment;
  if (!isOffer || order.organizationId === carrierId) return {};
  return {
    lifecycleContext: isClaimedBy(order, carrierId) ? "capturedClaim" : "offer",
    pickupTimingBucket: pickupTimingBucket(order, platformDate()),
  };
}

/** Where an order stands, with what the fleet's dispatch says about its own orders. */
export function orderState(
  order: Order,
  organizationId: string,
  ops?: InternalOrderDispatchView,
  stage: MarketplaceStage = {},
) {
  const { assignment, trackingStage } = order;
  const isClaimed = !assignment && isClaimedBy(order, organizationId);
  const presentation = orderDetailPresentation({
    ...stage,
    status: orderStatusKeyOfEnum(order.status),
    trackingStage,
    // What customers have booked with the fleet waits for its dispatchers, too, and what it took from the marketplace.
    isInternalOrder:
      isFleetInternalOrder(order) || (isOrderOwnedBy(order, organizationId) && isSettledByFleet(order)) || isClaimed,
    fleetClaimAwaitingDriver: isClaimed,
    internalOpsState: ops?.state,
    hasAssignedDriver: Boolean(ops?.assignedDriver ?? assignment),
    assignmentAcknowledged: Boolean(assignment?.acknowledgedBy),
    partnerWait: contractorEngagementState(order, organizationId),
    outcome: orderExecutionOutcome(order),
  });
  const handling = resolveOrderHandling({
    handling: order.trovelaHandling,
    status: order.status,
    hasDriver: Boolean(assignment),
  });
  return {
    presentation,
    isAwaitingPayment: isOrderAwaitingOnlinePayment(order),
    handling: handling?.awaitingDriver ? handling : undefined,
  };
}

export type OrderState = ReturnType<typeof orderState>;

/** The word on an order's badge. */
export function useOrderStateLabel(): (state: OrderState) => string {
  const t = useSomeTranslations(
    "",
    "orderHandling",
    "orderSheet.status",
    "orderSheet.tracking",
    "orderSheet.internal.status",
    "orderSheet.marketplaceOffer.status",
    "orderSheet.outcome",
  );
  return ({ presentation, isAwaitingPayment, handling }) => {
    if (isAwaitingPayment) return t("orderHandling.paymentPending");
    return handling ? t(handling.statusKey) : t(`orderSheet.${presentation.statusLabelKey}`);
  };
}
