/*
 * Narrows a payload's kind by looking it up in the known ones, so an unknown or missing kind
 * becomes null, which the tender test counts as false.
 */
import { NOTIFICATION_KINDS, type NotificationKind } from "#sdk/notifications";
import { payloadOf } from "./inbox-notification";

export function notificationKindOf(payload: unknown): NotificationKind | null {
  const kind = payloadOf(payload)?.kind;
  return NOTIFICATION_KINDS.find((known) => known === kind) ?? null;
}

export const isTenderNotificationKind = (kind: string | null): boolean => kind?.startsWith("tender.") ?? false;
