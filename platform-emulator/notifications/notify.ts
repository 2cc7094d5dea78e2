import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { buildChatInboxTopic } from "#sdk/gateway";
import { NotificationSchema } from "#sdk/gen/communications/v1/notifications_pb";
import { languageOf } from "../auth/user-language";
import type { Backend } from "../backend";

type Notice = {
  /** What has happened, such as `order.assigned`. */
  kind: string;
  text: Record<"de" | "en", [title: string, body: string]>;
  /** Names what the notice is about: `orderId`, `tourId`, `conversationId`. */
  data: Record<string, string>;
};

/** What is often changed in several steps, and told once for all of them. */
const CHANGES = ["order.route_updated", "tour.revised"];
const STEPS_MS = 60_000;

/** Puts a notice into a user's inbox, in his language, and tells his open windows. */
export function notify(backend: Backend, userId: string, notice: Notice): void {
  const { store, clock, accounts, events } = backend;
  const user = accounts.user.find((row) => row.id === userId);
  if (!user) return;
  const [title, body] = notice.text[languageOf(user)];
  const { kind } = notice;
  const data = { kind, ...notice.data };
  if (CHANGES.includes(kind) && isJustTold(backend, userId, data)) return;
  const notification = create(NotificationSchema, {
    id: randomUUID(),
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

/** Whether the user has yet to read that the same thing has changed a moment ago. */
function isJustTold({ store, clock }: Backend, userId: string, data: Notice["data"]): boolean {
  const subjectOf = ({ kind, orderId, tourId }: Notice["data"]) => [kind, orderId, tourId].join();
  const since = clock.now().getTime() - STEPS_MS;
  return store.notifications
    .list(userId)
    .some(
      ({ unread, createdAt, data: told }) =>
        unread && createdAt && timestampMs(createdAt) > since && subjectOf(told) === subjectOf(data),
    );
}
