/*
 * Checks a shipment notification profile against a fixed list of rules and throws a refusal with
 * the reason of the first rule it breaks.
 */
import { Code } from "@connectrpc/connect";
import { z } from "zod";
import type { RefusalReason } from "#sdk/errors";
import {
  ShipmentNotificationChannel,
  type ShipmentNotificationProfile,
} from "#sdk/gen/communications/v1/shipment_notifications_pb";
import { refusal } from "../rpc/refusal";

const LEAD_MINUTES = [15, 30, 45, 60];
const UPDATE_CHANNELS = [ShipmentNotificationChannel.EMAIL, ShipmentNotificationChannel.WHATSAPP];

/** Refuses a profile that could not be kept, with the reason that screens show beside the field. */
export function assertProfile(profile: ShipmentNotificationProfile): void {
  const { arrivalNotice, updates, ccEmails, documentEmails, whatsappPhone } = profile;
  const isEmail = (address: string) => z.email().safeParse(address).success;
  // Spaces, brackets, slashes and hyphens are removed before the test. After + or one 0 come 7 to
  // 15 digits, the first of them not 0: "(030) 123-4567" passes as 0301234567, while a number
  // starting with 00 fails.
  const isPhone = /^(?:\+|0)[1-9]\d{6,14}$/.test(whatsappPhone.replace(/[\s()/-]/g, ""));
  // The order decides which reason is reported when several rules are broken. Empty address lists,
  // an empty phone number and a missing arrivalNotice pass.
  const problems: [isWrong: boolean, reason: RefusalReason][] = [
    [ccEmails.length > 10, "SHIPMENT_NOTIFICATION_PROFILE_TOO_MANY_CC"],
    [documentEmails.length > 5, "SHIPMENT_NOTIFICATION_PROFILE_TOO_MANY_DOCUMENT_EMAILS"],
    [![...ccEmails, ...documentEmails].every(isEmail), "SHIPMENT_NOTIFICATION_PROFILE_INVALID_EMAIL"],
    [whatsappPhone !== "" && !isPhone, "SHIPMENT_NOTIFICATION_PROFILE_INVALID_WHATSAPP_PHONE"],
    [
      !!arrivalNotice && !LEAD_MINUTES.includes(arrivalNotice.leadMinutes),
      "SHIPMENT_NOTIFICATION_PROFILE_INVALID_LEAD_MINUTES",
    ],
    [updates.some(({ event }) => !event), "SHIPMENT_NOTIFICATION_PROFILE_INVALID_EVENT"],
    [
      !updates.every(({ channels }) => channels.every((one) => UPDATE_CHANNELS.includes(one))),
      "SHIPMENT_NOTIFICATION_PROFILE_INVALID_CHANNEL",
    ],
  ];
  // If no rule is broken, the empty array leaves the reason undefined and the profile is accepted.
  const [, reason] = problems.find(([isWrong]) => isWrong) ?? [];
  if (reason) throw refusal(Code.InvalidArgument, reason, "the profile is not valid");
}
