import type { TimeWindowInput } from "#app/runtime";

export type StopType = "pickup" | "stop" | "dropoff";
export type StopActivityChoice = "load" | "unload";
export type ArrivalNoticeChoice = "on" | "off" | "rule";

/** Whom the driver meets at a stop, and how to get in. */
export type StopDeliveryInfo = {
  name: string;
  phone: string;
  details: string;
  email?: string;
  arrivalNotice?: ArrivalNoticeChoice;
};

/** A person as typed or picked, kept even when the customer directory does not know him. */
export type ContactSnapshot = { name: string; phone: string; email?: string };

/** The records of the customer directory that a stop was taken from. */
export type StopCrmContext = {
  crmAccountId?: string;
  crmAccountDisplayName?: string;
  crmContactId?: string;
  contactSnapshot?: ContactSnapshot;
  crmPlaceId?: string;
  crmPlaceLabel?: string;
  crmAddressId?: string;
};

/** One stop of an order that is being entered. Without an address it is still empty. */
export type OrderStop = {
  id: string;
  type: StopType;
  /** What happens at an intermediate stop; the pickup loads, the drop-off unloads. */
  activity?: StopActivityChoice;
  address: string;
  latitude?: number;
  longitude?: number;
  /** `area` while only a town or region is known, not an address. */
  locationPrecision?: string;
  missingPart?: string;
  googlePlaceId?: string;
  placeName?: string;
  deliveryInfo?: StopDeliveryInfo;
  /** Nobody has typed the contact: he gives way to whoever belongs to the next place. */
  hasSuggestedContact?: boolean;
  timeWindow?: TimeWindowInput;
  crm?: StopCrmContext;
};

export function emptyStopContact(): StopDeliveryInfo {
  return { name: "", phone: "", details: "" };
}

/** Where every new order begins. */
export function defaultPlaceOrderStops(): OrderStop[] {
  return (["pickup", "dropoff"] as const).map((type) => ({
    id: type,
    type,
    address: "",
    deliveryInfo: emptyStopContact(),
  }));
}

export function draftStopActivity({ type, activity }: Pick<OrderStop, "type" | "activity">): StopActivityChoice {
  if (type !== "stop") return type === "pickup" ? "load" : "unload";
  return activity === "load" ? "load" : "unload";
}
