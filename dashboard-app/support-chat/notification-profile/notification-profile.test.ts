/*
 * Checks the rules behind the notification form without rendering it: adding typed addresses,
 * turning a profile into a form and back, and finding the message for a refusal.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import {
  ShipmentNotificationChannel as Channel,
  ShipmentNotificationProfileSchema,
  ShipmentUpdateEvent,
} from "#sdk/gen/communications/v1/shipment_notifications_pb";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import { addAddresses } from "./rules/address-list";
import { toNotificationProfile, toNotificationProfileForm } from "./rules/profile-form";
import { shipmentNotificationErrorCode, shipmentNotificationErrorMessage } from "./rules/profile-refusal";

const full = Array.from({ length: 10 }, (_, index) => `a${index}@b.de`);

it.each([
  { name: "three at once", typed: "a@b.de, c@d.de;e@f.de", addresses: ["a@b.de", "c@d.de", "e@f.de"] },
  { name: "one that is no address", typed: "a@b.de x@y", addresses: ["a@b.de"], problem: "invalidEmail" },
  { name: "the same twice", typed: "a@b.de a@b.de", addresses: ["a@b.de"], problem: "duplicate" },
  { name: "an eleventh", before: full, typed: "c@d.de", addresses: full, problem: "full" },
])("takes $name", ({ before = [], typed, addresses, problem }) => {
  // Accepted addresses stay even when another is refused, and problem is expected only in the rows
  // that name one.
  expect(addAddresses(before, typed, 10)).toEqual({ addresses, ...(problem && { problem }) });
});

// Channel 99 and event 99 stand for values that the form does not know and must leave out.
it("reads a profile without what it does not know, and writes it back", () => {
  const profile = create(ShipmentNotificationProfileSchema, {
    arrivalNotice: { enabled: true, leadMinutes: 20, channels: [Channel.EMAIL, 99 as Channel, Channel.SMS] },
    updates: [
      { event: ShipmentUpdateEvent.CANCELLED, channels: [Channel.SMS, Channel.WHATSAPP] },
      { event: 99 as ShipmentUpdateEvent, channels: [Channel.EMAIL] },
    ],
    whatsappPhone: " +49 171 3920012 ",
  });
  const form = toNotificationProfileForm(profile);
  // The lead of 20 minutes becomes 30, and the channels stored as email, sms come out as sms,
  // email. The cancelled event loses SMS and keeps WhatsApp, while an event that was not stored
  // gets an empty list.
  expect(form).toMatchObject({
    arrivalNotice: { enabled: true, leadMinutes: 30, channels: ["sms", "email"], stopKinds: [] },
    updates: { cancelled: ["whatsapp"], picked_up: [] },
  });
  // Five updates are written although only one known event was stored, so events without channels
  // are written too. The spaces around the number are gone.
  expect(toNotificationProfile(form)).toMatchObject({ whatsappPhone: "+49 171 3920012", updates: { length: 5 } });
  expect(toNotificationProfileForm(undefined).arrivalNotice).toMatchObject({ enabled: false, leadMinutes: 30 });
});

it.each([
  ["SHIPMENT_NOTIFICATION_PROFILE_TOO_MANY_CC", "full"],
  ["SHIPMENT_NOTIFICATION_PROFILE_VERSION_MISMATCH", "versionMismatch"],
  ["SHIPMENT_NOTIFICATION_PROFILE_INVALID_EVENT", "generic"],
  ["SOMETHING_ELSE", "generic"],
])("says for %s: %s", (reason, message) => {
  // The reason is given only in an ErrorInfo detail, so each row also checks that it is found
  // there. Reasons without a message of their own end as "generic".
  const details = [{ desc: ErrorInfoSchema, value: { reason } }];
  const code = shipmentNotificationErrorCode(new ConnectError("no", Code.InvalidArgument, undefined, details));
  expect(shipmentNotificationErrorMessage(code)).toBe(message);
});
