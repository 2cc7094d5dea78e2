/*
 * Turns a stored notification profile into the shape a form edits, and turns that shape back into
 * a protobuf message. Both directions look names up in the same tables of name and enum value, so
 * the form holds plain names while the message holds enum values. Reading narrows the stored
 * channels of each event to those the form offers, and writing builds a whole new message from the
 * form alone.
 */
import { create } from "@bufbuild/protobuf";
import {
  type ArrivalNoticeRule,
  arrivalNoticeRuleFor,
  NOTICE_CHANNELS,
  type NoticeChannel,
  STOP_KINDS,
} from "#app/support-chat/shipment-notifications";
import {
  type ShipmentNotificationProfile,
  ShipmentNotificationProfileSchema,
  ShipmentUpdateEvent,
} from "#sdk/gen/communications/v1/shipment_notifications_pb";

/** What a customer can be told of an order, in the order of the form. */
export const SHIPMENT_EVENTS = [
  ["driver_assigned", ShipmentUpdateEvent.DRIVER_ASSIGNED],
  ["picked_up", ShipmentUpdateEvent.PICKED_UP],
  ["pickup_late", ShipmentUpdateEvent.PICKUP_LATE],
  ["stop_delivered", ShipmentUpdateEvent.STOP_DELIVERED],
  ["cancelled", ShipmentUpdateEvent.CANCELLED],
] as const;

export const UPDATE_CHANNELS = ["email", "whatsapp"] as const;

export type ShipmentEvent = (typeof SHIPMENT_EVENTS)[number][0];
export type UpdateChannel = (typeof UPDATE_CHANNELS)[number];

export type NotificationProfileForm = {
  arrivalNotice: Omit<ArrivalNoticeRule, "source">;
  updates: Record<ShipmentEvent, UpdateChannel[]>;
  ccEmails: string[];
  whatsappPhone: string;
  documentEmails: string[];
};

export const MAX_CC_EMAILS = 10;
export const MAX_DOCUMENT_EMAILS = 5;

/** A profile as people edit it. Without one, nobody is told anything. */
export function toNotificationProfileForm(profile: ShipmentNotificationProfile | undefined): NotificationProfileForm {
  // `source` is taken off here because the form type leaves it out, and `toNotificationProfile`
  // spreads the rest into the message.
  const { source: _, ...arrivalNotice } = arrivalNoticeRuleFor({ profile, inheritsDefault: false }, {}, "business");
  const channelsOf = (event: ShipmentUpdateEvent) => {
    // The last entry wins when a profile holds an event twice: email first and whatsapp later
    // gives ["whatsapp"]. A missing profile or event gives no channels.
    const channels = profile?.updates.findLast((update) => update.event === event)?.channels ?? [];
    // Filtering the form's own list fixes the order and removes duplicates. A stored channel
    // outside that list, such as sms, is dropped here and so is absent from the next save.
    return UPDATE_CHANNELS.filter((name) =>
      NOTICE_CHANNELS.some(([known, channel]) => known === name && channels.includes(channel)),
    );
  };
  return {
    arrivalNotice,
    updates: Object.fromEntries(
      SHIPMENT_EVENTS.map(([name, event]) => [name, channelsOf(event)]),
    ) as NotificationProfileForm["updates"],
    ccEmails: profile?.ccEmails ?? [],
    whatsappPhone: profile?.whatsappPhone ?? "",
    documentEmails: profile?.documentEmails ?? [],
  };
}

/**
 * A name without a table entry adds nothing, because `flatMap` flattens the empty array away; no
 * undefined value gets into the message.
 */
const channelValues = (names: readonly NoticeChannel[]) =>
  names.flatMap((name) => NOTICE_CHANNELS.find(([known]) => known === name)?.[1] ?? []);

/**
 * Writes one update per entry of SHIPMENT_EVENTS, even with no channels, so an event that was
 * switched off is sent as an empty list instead of being left out.
 */
export const toNotificationProfile = (form: NotificationProfileForm): ShipmentNotificationProfile =>
  create(ShipmentNotificationProfileSchema, {
    arrivalNotice: {
      ...form.arrivalNotice,
      channels: channelValues(form.arrivalNotice.channels),
      stopKinds: form.arrivalNotice.stopKinds.flatMap(
        (name) => STOP_KINDS.find(([known]) => known === name)?.[1] ?? [],
      ),
    },
    updates: SHIPMENT_EVENTS.map(([name, event]) => ({ event, channels: channelValues(form.updates[name]) })),
    ccEmails: form.ccEmails,
    whatsappPhone: form.whatsappPhone.trim(),
    documentEmails: form.documentEmails,
  });

/** A notice that is switched on for the first time reaches somebody. */
export const withArrivalNotice = (
  notice: NotificationProfileForm["arrivalNotice"],
  enabled: boolean,
): NotificationProfileForm["arrivalNotice"] => ({
  ...notice,
  enabled,
  channels: enabled && notice.channels.length === 0 ? ["sms"] : notice.channels,
  stopKinds: enabled && notice.stopKinds.length === 0 ? ["delivery"] : notice.stopKinds,
});
