import { draftStopActivity, type OrderStop } from "#app/order-creation";
import { useOnboardingStatus } from "#app/runtime";
import {
  type NoticeContact,
  type StopArrivalNotices,
  useShipmentNotificationVisibility,
  useStopArrivalNotices,
} from "#app/support-chat/shipment-notifications";

type FormNotices = {
  /** Notices go out for orders of this kind. */
  active: boolean;
  orderAccountId?: string | undefined;
  /** Whoever has booked knows of his own order. */
  booker?: NoticeContact | undefined;
};

/** What the people at the stops of a new order will hear, by the stop's position. */
export function useFormArrivalNotices(
  stops: readonly OrderStop[],
  { active, ...order }: FormNotices,
): StopArrivalNotices {
  const { orgType, visible, locked } = useShipmentNotificationVisibility();
  const organizationId = useOnboardingStatus().data?.activeOrganizationId ?? "";
  const entries = stops.map((stop, index) => ({
    index,
    accountId: stop.crm?.crmAccountId,
    mode: stop.deliveryInfo?.arrivalNotice ?? ("rule" as const),
    contact: stop.deliveryInfo ?? {},
    stopKind: draftStopActivity(stop) === "load" ? ("pickup" as const) : ("delivery" as const),
  }));
  return useStopArrivalNotices(active && visible && !locked ? entries : [], { orgType, organizationId }, order);
}
