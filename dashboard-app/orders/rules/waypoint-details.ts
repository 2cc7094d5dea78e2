import type { ContactInfo } from "#sdk/gen/common/v1/types_pb";
import { ArrivalNoticeSetting, type Order, type OrderWaypointDetails } from "#sdk/gen/orders/v1/order_pb";

/** What a form knows of a stop besides its place. */
export type DeliveryInfo = { name?: string; phone?: string; email?: string; details?: string; arrivalNotice?: string };
export type DetailedWaypoint = { deliveryInfo?: DeliveryInfo; placeName?: string; googlePlaceId?: string };

/** "rule" leaves the notice to the fleet's general rule. */
export type ArrivalNoticeChoice = "on" | "off" | "rule";

export function arrivalNoticeValue(
  choice: string | undefined,
  { explicitRule = false }: { explicitRule?: boolean } = {},
): ArrivalNoticeSetting {
  if (choice === "on") return ArrivalNoticeSetting.ON;
  if (choice === "off") return ArrivalNoticeSetting.OFF;
  return choice === "rule" && explicitRule ? ArrivalNoticeSetting.RULE : ArrivalNoticeSetting.UNSPECIFIED;
}

export function arrivalNoticeChoice(value: ArrivalNoticeSetting): ArrivalNoticeChoice {
  if (value === ArrivalNoticeSetting.ON) return "on";
  return value === ArrivalNoticeSetting.OFF ? "off" : "rule";
}

/** What nobody at a stop can be told without. */
export type MissingContact = { waypointIndex: number; field: "phone" | "email" };

const trimmed = (text: string | undefined) => text?.trim() ?? "";

/** What goes out with an order about its stops; a stop without details has no record. */
export function waypointDeliveryDetails(waypoints: readonly DetailedWaypoint[]) {
  return waypoints.flatMap(({ deliveryInfo: info, placeName, googlePlaceId }, waypointIndex) => {
    const contact = { name: trimmed(info?.name), phone: trimmed(info?.phone), email: trimmed(info?.email) };
    const texts = {
      details: trimmed(info?.details),
      placeName: trimmed(placeName),
      googlePlaceId: trimmed(googlePlaceId),
    };
    const arrivalNotice = arrivalNoticeValue(info?.arrivalNotice);
    const isEmpty = ![...Object.values(contact), ...Object.values(texts)].some(Boolean);
    if (isEmpty && arrivalNotice === ArrivalNoticeSetting.UNSPECIFIED) return [];
    return [{ waypointIndex, contact, ...texts, arrivalNotice }];
  });
}

const detailsAt = (details: readonly OrderWaypointDetails[], index: number) =>
  details.find(({ waypointIndex }) => waypointIndex === index);

const crmStopAt = ({ crmContext }: Pick<Order, "crmContext">, index: number) =>
  crmContext?.stopContexts.find(({ waypointIndex }) => waypointIndex === index);

export function waypointPlaceName(details: readonly OrderWaypointDetails[], index: number): string | undefined {
  return trimmed(detailsAt(details, index)?.placeName) || undefined;
}

type NamedStops = Pick<Order, "waypointDetails" | "crmContext">;

/** Who is at a stop: the customer's record, else the name that the place has on the map or in the address book. */
export function waypointDisplayName(order: NamedStops, index: number): string | undefined {
  const stop = crmStopAt(order, index);
  return (
    trimmed(stop?.crmAccountDisplayName) ||
    waypointPlaceName(order.waypointDetails, index) ||
    trimmed(stop?.crmPlaceLabel) ||
    undefined
  );
}

const isReachable = (contact: ContactInfo | undefined): contact is ContactInfo =>
  Boolean(contact && (contact.name.trim() || contact.phone.trim() || contact.email.trim()));

/** The people and notes that belong to a stop. */
export function waypointPeople(order: NamedStops, index: number) {
  const stop = crmStopAt(order, index);
  const details = detailsAt(order.waypointDetails, index);
  return {
    contact: [details?.contact, stop?.contactSnapshot].find(isReachable),
    crmAccountName: trimmed(stop?.crmAccountDisplayName) || undefined,
    crmPlaceLabel: trimmed(stop?.crmPlaceLabel) || undefined,
    details: trimmed(details?.details) || undefined,
  };
}
