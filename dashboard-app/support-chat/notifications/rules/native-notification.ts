import type { DesktopNavigationTarget, DesktopNotification } from "#sdk/bridge";
import type { InboxNotification } from "./inbox-notification";
import { type NotificationAction, notificationActionOf } from "./notification-action";

function nativeTargetOf(action: NotificationAction | null): DesktopNavigationTarget | undefined {
  switch (action?.type) {
    case "mission": {
      const { type, campaignId, participationId } = action;
      return { type, campaignId, ...(participationId && { participationId }) };
    }
    case "conversation":
      return { type: "conversation", conversationId: action.conversationId };
    case "order":
    case "support_case":
      return { type: "order", orderId: action.orderId };
    case "tour":
      return action.orderId ? { type: "order", orderId: action.orderId } : undefined;
    default:
      return undefined;
  }
}

/** A notice as the operating system shows it. */
export function toNativeNotification({ id, title, body, data }: InboxNotification): DesktopNotification {
  const target = nativeTargetOf(notificationActionOf(data, "dashboard"));
  return { id, title, body, ...(target && { target }) };
}

/** Remembers what was there, so that each notice pops up once. What waits at the start is no news. */
export function createNoticeMemory() {
  let seen: Set<string> | undefined;
  return {
    /** The unread ones that nobody has been told of. */
    takeNew(notifications: readonly InboxNotification[]): InboxNotification[] {
      if (!seen) {
        seen = new Set(notifications.map(({ id }) => id));
        return [];
      }
      const known = seen;
      const fresh = notifications.filter(({ id, unread }) => unread && !known.has(id));
      for (const { id } of fresh) known.add(id);
      return fresh;
    },
  };
}
