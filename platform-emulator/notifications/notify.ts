import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { buildChatInboxTopic } from "#sdk/gateway";
import { type Notification, NotificationSchema } from "#sdk/gen/communications/v1/notifications_pb";
import type { NotificationKind } from "#sdk/notifications";
import { languageOf } from "../auth/user-language";
import type { Backend } from "../backend";

type Notice = {
  kind: NotificationKind;
  text: Record<"de" | "en", [title: string, body: string]>;
  /** Names what the notice is about: `orderId`, `tourId`, `conversationId`. */
  data: Record<string, string>;
};

/** What is often changed in several steps, and told once for all of them, as it is after the last. */
const CHANGES: NotificationKind[] = ["order.price_changed", "order.rescheduled", "order.route_updated", "tour.revised"];
const STEPS_MS = 60_000;

/** Puts a notice into a user's inbox, in his language, and tells his open windows. */
export function notify(backend: Backend, userId: string, notice: Notice): void {
  const { store, clock, accounts, events } = backend;
  const user = accounts.user.find((row) => row.id === userId);
  if (!user) return;
  const [title, body] = notice.text[languageOf(user)];
  const { kind } = notice;
  const data = { kind, ...notice.data };
  const notification = create(NotificationSchema, {
    id: (CHANGES.includes(kind) && justTold(backend, userId, data)?.id) || randomUUID(),
    kind,
    title,
    body,
    data,
    channelId: kind.split(".")[0],
    priority: "normal",
    deliveryStatus: "delivered",
    createdAt: timestampFromDate(clock.now()),
    unread: true,
  });
  store.notifications.put(notification.id, notification, userId);
  for (const member of accounts.member.filter((row) => row.userId === userId)) {
    events.publish(buildChatInboxTopic(String(member.organizationId), userId), {
      notificationId: notification.id,
      kind,
    });
  }
}

/** What the user has yet to read of a change of the same thing a moment ago. */
function justTold({ store, clock }: Backend, userId: string, data: Notice["data"]): Notification | undefined {
  const subjectOf = ({ kind, orderId, tourId }: Notice["data"]) => [kind, orderId, tourId].join();
  const since = clock.now().getTime() - STEPS_MS;
  return store.notifications
    .list(userId)
    .find(
      ({ unread, createdAt, data: told }) =>
        unread && createdAt && timestampMs(createdAt) > since && subjectOf(told) === subjectOf(data),
    );
}
