import { errorReasons } from "#app/runtime";

const PREFIX = "SHIPMENT_NOTIFICATION_PROFILE_";

const CODES = {
  INVALID_EMAIL: "invalid_email",
  TOO_MANY_CC: "too_many_cc",
  TOO_MANY_DOCUMENT_EMAILS: "too_many_document_emails",
  INVALID_WHATSAPP_PHONE: "invalid_whatsapp_phone",
  VERSION_MISMATCH: "version_mismatch",
  NOT_ALLOWED: "not_allowed",
  INVALID_LEAD_MINUTES: "invalid_argument",
  INVALID_CHANNEL: "invalid_argument",
  INVALID_EVENT: "invalid_argument",
  INVALID_SUBJECT: "invalid_argument",
} as const;

export type ShipmentNotificationErrorCode = (typeof CODES)[keyof typeof CODES];

/** Keys below `shipmentNotifications.error`. */
const MESSAGES = {
  invalid_email: "invalidEmail",
  too_many_cc: "full",
  too_many_document_emails: "full",
  invalid_whatsapp_phone: "invalidWhatsappPhone",
  version_mismatch: "versionMismatch",
  not_allowed: "notAllowed",
  invalid_argument: "generic",
} as const satisfies Record<ShipmentNotificationErrorCode, string>;

/** Why the platform did not take a profile; nothing for failures that have other reasons. */
export function shipmentNotificationErrorCode(error: unknown): ShipmentNotificationErrorCode | undefined {
  for (const { reason } of errorReasons(error)) {
    const name = reason.startsWith(PREFIX) ? reason.slice(PREFIX.length) : "";
    if (Object.hasOwn(CODES, name)) return CODES[name as keyof typeof CODES];
  }
  return undefined;
}

export const shipmentNotificationErrorMessage = (code: ShipmentNotificationErrorCode | undefined) =>
  code ? MESSAGES[code] : "generic";
