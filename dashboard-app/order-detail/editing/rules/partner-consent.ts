import { DISPLAY_TIME_ZONE, formatZonedDateKey } from "#app/runtime";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { CarrierEngagementState, type Order } from "#sdk/gen/orders/v1/order_pb";

/**
 * The partner who has accepted an order, and has to do so again when it leads elsewhere or to another day. Once the goods are on
 * their way, nobody is asked.
 */
export function agreedPartner({
  carrierEngagement: offer,
  status,
}: Pick<Order, "carrierEngagement" | "status">): string | undefined {
  const hasAgreed =
    offer?.state === CarrierEngagementState.ACCEPTED || offer?.state === CarrierEngagementState.DRIVER_ASSIGNED;
  return hasAgreed && status !== OrderStatus.IN_TRANSIT ? offer.carrierName : undefined;
}

export function isOnOtherDay({ scheduledTime }: Pick<Order, "scheduledTime">, pickupAt: Date): boolean {
  const planned = new Date(scheduledTime);
  const dayOf = (time: Date) => formatZonedDateKey(time, DISPLAY_TIME_ZONE);
  return !Number.isNaN(planned.getTime()) && dayOf(planned) !== dayOf(pickupAt);
}
