import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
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

/** Puts a notice into a user's inbox, in his language, and tells his open windows. */
export function notify({ store, clock, accounts, events }: Backend, userId: string, notice: Notice): void {
  const user = accounts.user.find((row) => row.id === userId);
  if (!user) return;
  const [title, body] = notice.text[languageOf(user)];
  const { kind } = notice;
  const notification = create(NotificationSchema, {
    id: randomUUID(),
    kind,
    title,
    body,
    data: { kind, ...notice.data },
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
