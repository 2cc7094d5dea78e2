/*
 * Gathers who is looking into one viewer object, and combines that object with a single order to
 * decide on access. The hook runs once for a screen or list, while `policyFor` is a plain function
 * that can be called for each order. The viewer's organization id is what an order is compared
 * with there.
 */
import { useMemo } from "react";
import {
  carriesForeignOrder,
  isFleetInternalOrder,
  isOrderBookedBy,
  isOrderOwnedBy,
  type OrderDetailContext,
  type OrderDetailViewer,
  resolveOrderDetailViewerPolicy,
  useFleetPriceRules,
} from "#app/orders";
import { useOnboardingStatus, useSession } from "#app/runtime";
import { BookingProduct, type Order } from "#sdk/gen/orders/v1/order_pb";

type OrderViewerOptions = {
  context: OrderDetailContext;
  variant?: OrderDetailViewer["variant"];
  /** Lists do without the fleet's rules, so that their first rows need not wait. */
  withPriceRules?: boolean;
};

/** Who looks at orders: the user, the company that is open, and the roles there. */
export function useOrderViewer({ context, variant, withPriceRules = false }: OrderViewerOptions) {
  const user = useSession().data?.user;
  const { data: status } = useOnboardingStatus();
  // Nothing is found while the status is loading or when no organization is active. The id then
  // becomes an empty string, and the other fields stay undefined.
  const organization = status?.organizations.find(({ id }) => id === status.activeOrganizationId);
  const { id: organizationId = "", type, name, role } = organization ?? {};
  // The rules are asked for only if the caller wants them and the open company is a fleet. Until
  // they arrive, spreading them adds no fields to the viewer.
  const { data: rules } = useFleetPriceRules(organizationId, withPriceRules && type === "fleet");
  // Depends on the user's single fields rather than the user object, so a session read again with
  // equal values keeps the same viewer, and with it whatever is memoized on it.
  return useMemo(
    () => ({
      context,
      variant,
      organizationId,
      organizationType: type ?? undefined,
      organizationName: name ?? undefined,
      roles: role ?? undefined,
      userId: user?.id,
      userName: user?.name,
      userEmail: user?.email,
      ...rules,
    }),
    [context, variant, organizationId, type, name, role, user?.id, user?.name, user?.email, rules],
  );
}

export type OrderViewer = ReturnType<typeof useOrderViewer>;

/** What the viewer may see of one order, and do with it. */
export function policyFor(order: Order, viewer: OrderViewer) {
  const isInternalOrder = isFleetInternalOrder(order);
  // The viewer's fields go in first, and the facts about this order are added to them.
  return resolveOrderDetailViewerPolicy({
    ...viewer,
    isInternalOrder,
    isSpecialTransport: order.bookingProduct === BookingProduct.SPECIAL_TRANSPORT,
    carriesPartnerOrder: isInternalOrder && carriesForeignOrder(order, viewer.organizationId),
    isPlacedByCurrentAccount: isOrderOwnedBy(order, viewer.organizationId),
    isLinkedGuestBooking: order.linkedGuestBooking,
    isBookedWithFleet: isOrderBookedBy(order, viewer.organizationId),
    customerTrackingEnabled: order.customerTrackingEnabled,
  });
}
