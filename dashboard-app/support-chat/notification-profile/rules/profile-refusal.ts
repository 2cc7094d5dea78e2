/*
 * Translates a refused save in two steps: the platform's reason becomes a short code, and the code
 * becomes a message key. The `satisfies` clauses tie the tables together, so a misspelt reason or
 * a code without a message fails to compile.
 */
import { byReason } from "#app/runtime";
import type { RefusalReason } from "#sdk/errors";

/**
 * Several reasons may share a code. The four that map to `invalid_argument` can't be told apart
 * afterwards and end in the "generic" message.
 */
const CODES = {
  SHIPMENT_NOTIFICATION_PROFILE_INVALID_EMAIL: "invalid_email",
  SHIPMENT_NOTIFICATION_PROFILE_TOO_MANY_CC: "too_many_cc",
  SHIPMENT_NOTIFICATION_PROFILE_TOO_MANY_DOCUMENT_EMAILS: "too_many_document_emails",
  SHIPMENT_NOTIFICATION_PROFILE_INVALID_WHATSAPP_PHONE: "invalid_whatsapp_phone",
  SHIPMENT_NOTIFICATION_PROFILE_VERSION_MISMATCH: "version_mismatch",
  SHIPMENT_NOTIFICATION_PROFILE_NOT_ALLOWED: "not_allowed",
  SHIPMENT_NOTIFICATION_PROFILE_INVALID_LEAD_MINUTES: "invalid_argument",
  SHIPMENT_NOTIFICATION_PROFILE_INVALID_CHANNEL: "invalid_argument",
  SHIPMENT_NOTIFICATION_PROFILE_INVALID_EVENT: "invalid_argument",
  SHIPMENT_NOTIFICATION_PROFILE_INVALID_SUBJECT: "invalid_argument",
} as const satisfies Partial<Record<RefusalReason, string>>;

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
export const shipmentNotificationErrorCode = (error: unknown): ShipmentNotificationErrorCode | undefined =>
  byReason(error, CODES);

/**
 * Without a code the text is "generic", the same as for `invalid_argument`. Both `too_many_cc` and
 * `too_many_document_emails` give "full", so the caller must know which list was meant.
 */
export const shipmentNotificationErrorMessage = (code: ShipmentNotificationErrorCode | undefined) =>
  code ? MESSAGES[code] : "generic";
