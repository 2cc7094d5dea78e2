import { Code } from "@connectrpc/connect";
import { z } from "zod";
import {
  ShipmentNotificationChannel,
  type ShipmentNotificationProfile,
} from "#sdk/gen/communications/v1/shipment_notifications_pb";
import { refusal } from "../rpc/refusal";

const LEAD_MINUTES = [15, 30, 45, 60];
const UPDATE_CHANNELS = [ShipmentNotificationChannel.EMAIL, ShipmentNotificationChannel.WHATSAPP];

export const profileRefusal = (code: Code, reason: string, message: string) =>
  refusal(code, `SHIPMENT_NOTIFICATION_PROFILE_${reason}`, message);

/** Refuses a profile that could not be kept, with the reason that screens show beside the field. */
export function assertProfile(profile: ShipmentNotificationProfile): void {
  const { arrivalNotice, updates, ccEmails, documentEmails, whatsappPhone } = profile;
  const isEmail = (address: string) => z.email().safeParse(address).success;
  const isPhone = /^(?:\+|0)[1-9]\d{6,14}$/.test(whatsappPhone.replace(/[\s()/-]/g, ""));
  const problems: [isWrong: boolean, reason: string][] = [
    [ccEmails.length > 10, "TOO_MANY_CC"],
    [documentEmails.length > 5, "TOO_MANY_DOCUMENT_EMAILS"],
    [![...ccEmails, ...documentEmails].every(isEmail), "INVALID_EMAIL"],
    [whatsappPhone !== "" && !isPhone, "INVALID_WHATSAPP_PHONE"],
    [!!arrivalNotice && !LEAD_MINUTES.includes(arrivalNotice.leadMinutes), "INVALID_LEAD_MINUTES"],
    [updates.some(({ event }) => !event), "INVALID_EVENT"],
    [!updates.every(({ channels }) => channels.every((one) => UPDATE_CHANNELS.includes(one))), "INVALID_CHANNEL"],
  ];
  const [, reason] = problems.find(([isWrong]) => isWrong) ?? [];
  if (reason) throw profileRefusal(Code.InvalidArgument, reason, "the profile is not valid");
}
