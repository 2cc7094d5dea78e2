import {
  type GetShipmentNotificationProfileResponse,
  ShipmentNotificationChannel,
  ShipmentStopKind,
} from "#sdk/gen/communications/v1/shipment_notifications_pb";

export type NoticeChannel = "sms" | "whatsapp" | "email";
export type StopKind = "pickup" | "delivery";

/** In the order in which they are named. */
export const NOTICE_CHANNELS = [
  ["sms", ShipmentNotificationChannel.SMS],
  ["whatsapp", ShipmentNotificationChannel.WHATSAPP],
  ["email", ShipmentNotificationChannel.EMAIL],
] as const;

export const STOP_KINDS = [
  ["pickup", ShipmentStopKind.PICKUP],
  ["delivery", ShipmentStopKind.DELIVERY],
] as const;

/** When the people at stops hear that the driver is coming, and who has settled that. */
export type ArrivalNoticeRule = {
  enabled: boolean;
  onDeparture: boolean;
  leadMinutes: number;
  channels: NoticeChannel[];
  stopKinds: StopKind[];
  /** The customer's own profile, the fleet's for all customers, or that of a business for itself. */
  source: "customer" | "fleet_default" | "own";
};

export const LEAD_MINUTES = [15, 30, 45, 60];
const USUAL_LEAD_MINUTES = 30;

export function arrivalNoticeRuleFor(
  { profile, inheritsDefault }: Partial<Pick<GetShipmentNotificationProfileResponse, "profile" | "inheritsDefault">>,
  subject: { crmAccountId?: string },
  organizationType: "business" | "fleet",
): ArrivalNoticeRule {
  const notice = profile?.arrivalNotice;
  const isCustomers = Boolean(subject.crmAccountId) && !inheritsDefault;
  return {
    enabled: notice?.enabled ?? false,
    onDeparture: notice?.onDeparture ?? false,
    leadMinutes: LEAD_MINUTES.find((minutes) => minutes === notice?.leadMinutes) ?? USUAL_LEAD_MINUTES,
    channels: NOTICE_CHANNELS.flatMap(([name, channel]) => (notice?.channels.includes(channel) ? [name] : [])),
    stopKinds: STOP_KINDS.flatMap(([name, kind]) => (notice?.stopKinds.includes(kind) ? [name] : [])),
    source: isCustomers ? "customer" : organizationType === "fleet" ? "fleet_default" : "own",
  };
}

/** What was settled for one stop: as the rule says, or otherwise. */
export type StopNoticeMode = "rule" | "on" | "off";

/** What to keep for a stop when somebody switches its notice on or off: nothing, where the rule says the same. */
export function stopArrivalNoticeMode(
  checked: boolean,
  { enabled, stopKinds }: Pick<ArrivalNoticeRule, "enabled" | "stopKinds">,
  stopKind: StopKind,
): StopNoticeMode {
  if (checked === (enabled && stopKinds.includes(stopKind))) return "rule";
  return checked ? "on" : "off";
}

export type NoticeContact = { phone?: string; email?: string };

export type StopArrivalNoticeState = {
  checked: boolean;
  onDeparture: boolean;
  leadMinutes: number;
  channels: NoticeChannel[];
  source: ArrivalNoticeRule["source"] | "stop";
} & (
  | { state: "planned" | "off" | "none"; missing?: undefined }
  | { state: "missing_contact"; missing: "contact" | "phone" | "email" }
);

/** The digits after the country code's "+"; numbers without one are German. */
const dialled = (phone: string) =>
  phone
    .replace(/[^\d+]/g, "")
    .replace(/^(\+|00)/, "")
    .replace(/^0/, "49");

/** Whether somebody at a stop will hear of the driver's arrival, and if not, why. */
export function stopArrivalNoticeState(
  rule: ArrivalNoticeRule,
  mode: StopNoticeMode,
  contact: NoticeContact,
  booker: NoticeContact,
  stopKind: StopKind,
): StopArrivalNoticeState {
  const { onDeparture, leadMinutes } = rule;
  const applies = rule.enabled && rule.stopKinds.includes(stopKind);
  const checked = mode === "on" || (mode === "rule" && applies);
  const source = mode === "rule" ? rule.source : "stop";
  const base = { checked, onDeparture, leadMinutes, source, channels: rule.channels } as const;
  if (!checked) return { ...base, state: mode === "off" && applies ? "off" : "none" };

  const phone = contact.phone?.trim() ?? "";
  const email = contact.email?.trim() ?? "";
  // Whoever has booked knows of his own order.
  const isPhoneUsable = phone !== "" && dialled(phone) !== dialled(booker.phone ?? "");
  const isEmailUsable = email !== "" && email.toLowerCase() !== booker.email?.trim().toLowerCase();
  const channels = rule.channels.filter((channel) => (channel === "email" ? isEmailUsable : isPhoneUsable));
  if (channels.length > 0) return { ...base, channels, state: "planned" };
  if (!phone && !email) return { ...base, state: "missing_contact", missing: "contact" };
  if ((!isPhoneUsable && !isEmailUsable) || rule.channels.length === 0) return { ...base, state: "none" };
  return { ...base, state: "missing_contact", missing: isEmailUsable ? "phone" : "email" };
}
