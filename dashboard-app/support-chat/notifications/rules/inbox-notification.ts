import { isRecord } from "#app/runtime";

/** A notice in a user's inbox. */
export type InboxNotification = {
  id: string;
  kind: string;
  title: string;
  body: string;
  /** Names what it is about. */
  data: Record<string, unknown>;
  channelId: string;
  priority: string;
  deliveryStatus: string;
  /** ISO 8601, as the times below. */
  createdAt: string;
  readAt: string | null;
  dismissedAt: string | null;
  unread: boolean;
};

/** The applications to which the platform sends one and the same payload. */
export type NotificationSurface = "dashboard" | "driver_mobile" | "customer_mobile" | "admin";

export type NotificationPayload = Readonly<Record<string, unknown>>;

export const payloadOf = (value: unknown): NotificationPayload | undefined =>
  isRecord(value) && !Array.isArray(value) ? value : undefined;

/** A field of a payload, trimmed; nothing when it is no text or empty. */
export function payloadText(payload: NotificationPayload, name: string): string | undefined {
  const value = payload[name];
  return typeof value === "string" ? value.trim() || undefined : undefined;
}
