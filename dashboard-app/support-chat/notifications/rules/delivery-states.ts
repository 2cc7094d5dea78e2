/** What became of one message to a phone. */
export const NOTIFICATION_DELIVERY_STATES = [
  "pending",
  "queued",
  "sent",
  "delivered",
  "failed",
  "unknown",
  "not_requested",
] as const;

export type NotificationDeliveryState = (typeof NOTIFICATION_DELIVERY_STATES)[number];

type PhoneChannel = "sms" | "whatsapp";

/** The ways that were asked for, and how far the message got on each. */
export function deliveryChannelStates(
  states: Readonly<Record<PhoneChannel, string>>,
): { channel: PhoneChannel; state: NotificationDeliveryState }[] {
  return (["sms", "whatsapp"] as const)
    .filter((channel) => states[channel] !== "not_requested")
    .map((channel) => ({
      channel,
      state: NOTIFICATION_DELIVERY_STATES.find((known) => known === states[channel]) ?? "unknown",
    }));
}
