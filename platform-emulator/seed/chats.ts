import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  ConversationKind,
  ConversationSchema,
  ConversationScope,
  ConversationStatus,
} from "#sdk/gen/communications/v1/conversations_pb";
import { MessageKind, MessageSchema } from "#sdk/gen/communications/v1/messages_pb";
import { NotificationSchema } from "#sdk/gen/communications/v1/notifications_pb";
import { MembershipStatus, ParticipantKind, ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { addMinutes, dayAt } from "./days";
import type { SeedWorld } from "./order-builder";

type Talk = [from: "driver" | "office", text: string][];

const TALKS: Talk[] = [
  [
    ["driver", "Tor 3 ist zu, wo soll ich hin?"],
    ["office", "Bitte um die Halle herum, Wareneingang auf der Rückseite."],
    ["driver", "Alles klar, stehe jetzt davor."],
  ],
  [
    ["office", "Der Kunde bittet um einen Anruf zehn Minuten vorher."],
    ["driver", "Mache ich."],
  ],
  [
    ["driver", "Eine Palette ist beschädigt, Fotos sind dran."],
    ["office", "Danke. Bitte auf dem Lieferschein vermerken lassen."],
    ["driver", "Ist vermerkt und unterschrieben."],
    ["office", "Perfekt."],
  ],
  [
    ["driver", "Stau auf der A3, etwa 20 Minuten später."],
    ["office", "Ich sage dem Empfänger Bescheid."],
  ],
];

/** What drivers and the office wrote about the orders on the road, and the first notices in everyone's inbox. */
export function seedChats(world: SeedWorld): void {
  const { store } = world;
  const underWay = store.orders
    .list("org-rheinland")
    .filter(({ status, tourId }) => tourId !== "" && status !== OrderStatus.PENDING);
  for (const [index, order] of underWay.slice(0, 40).entries()) seedChat(world, order, index);
  seedNotices(world);
}

function seedChat({ store, accounts, now }: SeedWorld, order: Order, index: number): void {
  const talk = TALKS[index % TALKS.length] as Talk;
  const id = `chat-${order.id}`;
  const driverId = order.assignment?.driverUserId ?? "";
  const office = "user-tobias";
  const begun = addMinutes(now, -25 * (index + 1));
  const nameOf = (userId: string) => String(accounts.user.find((row) => row.id === userId)?.name ?? "");
  const people = [
    { userId: driverId, role: ParticipantRole.DRIVER },
    { userId: office, role: ParticipantRole.DISPATCHER },
  ];
  // The latest three are still unread in the office.
  const unreadCount = index < 3 ? 1 : 0;
  const actorOf = (from: Talk[number][0]) => (from === "driver" ? people[0] : people[1]) as (typeof people)[number];

  for (const [sequence, [from, text]] of talk.entries()) {
    const { userId, role } = actorOf(from);
    const message = create(MessageSchema, {
      id: `${id}-${sequence + 1}`,
      conversationId: id,
      sequence: BigInt(sequence + 1),
      version: 1n,
      type: MessageKind.TEXT,
      body: { text },
      actor: { participantId: `${id}-${userId}`, role, displayName: nameOf(userId), actorKey: `user:${userId}` },
      createdAt: timestampFromDate(addMinutes(begun, sequence * 3)),
    });
    store.messages.put(message.id, message, id);
  }

  const [lastFrom, lastText] = talk.at(-1) as Talk[number];
  const conversation = create(ConversationSchema, {
    id,
    organizationId: order.organizationId,
    kind: ConversationKind.ORDER,
    scope: ConversationScope.ORDER,
    state: ConversationStatus.ACTIVE,
    orderId: order.id,
    subject: order.internalReference,
    participants: people.map(({ userId, role }) => ({
      id: `${id}-${userId}`,
      actorKey: `user:${userId}`,
      role,
      identityKind: ParticipantKind.USER,
      identityId: userId,
      organizationId: order.organizationId,
      displayName: nameOf(userId),
      status: MembershipStatus.ACTIVE,
      unreadCount: userId === office ? unreadCount : 0,
      lastReadSequence: BigInt(talk.length - (userId === office ? unreadCount : 0)),
      joinedAt: timestampFromDate(begun),
    })),
    lastMessagePreview: lastText,
    lastMessageSenderActorKey: `user:${actorOf(lastFrom).userId}`,
    lastMessageSequence: BigInt(talk.length),
    lastMessageAt: timestampFromDate(addMinutes(begun, talk.length * 3)),
    createdAt: timestampFromDate(begun),
  });
  store.conversations.put(id, conversation, order.organizationId);
}

function seedNotices({ store, now }: SeedWorld): void {
  const tour = store.tours.list("org-rheinland")[4];
  const offer = store.orders.list("org-rheinland").find(({ carrierEngagement }) => carrierEngagement);
  const delivered = store.orders.list("org-bergmann")[0];
  const notices: [
    userId: string,
    kind: string,
    title: string,
    body: string,
    data: Record<string, string>,
    isUnread: boolean,
  ][] = [
    [
      "user-tobias",
      "tour.released",
      "Tour freigegeben",
      `${tour?.label} ist beim Fahrer.`,
      { tourId: tour?.id ?? "" },
      false,
    ],
    [
      "user-tobias",
      "marketplace.demand_available",
      "Neue Aufträge in Ihrer Region",
      "Sechs Transporte ab Köln.",
      { audience: "fleet_operator" },
      true,
    ],
    [
      "user-sabine",
      "fleet_verification.approved",
      "Ihr Unternehmen ist geprüft",
      "Sie können Aufträge der Plattform fahren.",
      {},
      false,
    ],
    [
      "user-holger",
      "order.carrier_offered",
      "Neues Angebot",
      "Rheinland Transporte GmbH bietet Ihnen einen Auftrag an.",
      { orderId: offer?.id ?? "" },
      true,
    ],
    [
      "user-miriam",
      "order.delivered",
      "Auftrag zugestellt",
      "Die Küche ist beim Kunden.",
      { orderId: delivered?.id ?? "" },
      true,
    ],
  ];
  for (const [index, [userId, kind, title, body, data, unread]] of notices.entries()) {
    const notification = create(NotificationSchema, {
      id: `notice-${index + 1}`,
      kind,
      title,
      body,
      data: { kind, ...data },
      channelId: kind.split(".")[0],
      priority: "normal",
      deliveryStatus: "delivered",
      createdAt: timestampFromDate(dayAt(now, -1, 16, index * 7)),
      unread,
    });
    store.notifications.put(notification.id, notification, userId);
  }
}
