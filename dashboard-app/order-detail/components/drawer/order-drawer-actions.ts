import {
  carrierEngagementViewerRole,
  isOpenEngagement,
  isOpenOrderStatus,
  isOrderAwaitingOnlinePayment,
  isRebookableOrder,
  type OrderDetailViewerPolicy,
} from "#app/orders";
import { carrierEngagementActions } from "#app/orders/carriers";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { MarketplaceClaimStatus, type Order, OrderVisibility } from "#sdk/gen/orders/v1/order_pb";
import type { OrderViewer } from "../use-order-viewer";

/** What the drawer of an order offers to its viewer as the order now stands. The platform checks every step itself. */
export function orderDrawerActions(
  order: Order,
  policy: OrderDetailViewerPolicy,
  { organizationId, context }: Pick<OrderViewer, "organizationId" | "context">,
) {
  const isOpen = isOpenOrderStatus(order.status);
  const isDelivered = order.status === OrderStatus.COMPLETED;
  const isAwaitingPayment = isOrderAwaitingOnlinePayment(order);
  const isDispatcher = policy.kind === "fleet-dispatcher";
  const { answer: isOffered, requiresVehicle } = carrierEngagementActions(order, organizationId);
  // Others find the driver of an order that the fleet has placed on the marketplace or handed to a partner.
  const isWithOthers =
    (policy.canAddPriorityFee && order.visibility === OrderVisibility.MARKETPLACE) ||
    (carrierEngagementViewerRole(order, organizationId) === "contractor" &&
      isOpenEngagement(order.carrierEngagement?.state));
  const { policy: proofPolicy, dropoffSubmittedAt } = order.proofOfDelivery ?? {};
  const canEditDetails = isOpen && policy.canEditDetails;
  const canEditRoute = isOpen && policy.canEditRoute;

  return {
    isOpen,
    isDelivered,
    /** A partner asks the viewer's company to drive it. */
    isOffered,
    lacksProof: isDelivered && !dropoffSubmittedAt && !proofPolicy?.disabled,
    canAnswer: isOffered && !requiresVehicle && isDispatcher,
    canAssign: isOpen && !order.assignment && isDispatcher && !isWithOthers && !isOffered,
    canEditDetails,
    /** Customers change the route alone. */
    canEditRoute: canEditRoute && !canEditDetails,
    canPay: isAwaitingPayment && order.paymentMethod === "stripe" && policy.canAddPriorityFee,
    /** A fleet can give back what it took from the marketplace, until the goods are on board. */
    canRelease: isDispatcher && order.status === OrderStatus.ACCEPTED && isHeldBy(order, organizationId),
    canRepeat: !isOpen && policy.canOrderAgain && context === "business" && isRebookableOrder(order),
    canShareTracking: policy.canShareTracking && !isAwaitingPayment && order.assignment !== undefined,
    /** Whoever waits for a driver follows the search, and can make the order more attractive. */
    followsSearch: (policy.showCustomerUtilityActions || policy.canAddPriorityFee) && !isAwaitingPayment,
  };
}

export type OrderDrawerActions = ReturnType<typeof orderDrawerActions>;

function isHeldBy({ marketplaceClaim: claim }: Order, organizationId: string): boolean {
  const { CLAIMED, ASSIGNED } = MarketplaceClaimStatus;
  return claim?.organizationId === organizationId && (claim.status === CLAIMED || claim.status === ASSIGNED);
}
