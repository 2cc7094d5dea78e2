/*
 * Fills the store with conversations and notifications that refer to orders and tours already in
 * it, so those have to be seeded first. Orders under way are shared out between customer chats and
 * driver chats; office chats and order e-mails follow. Only then are delivered orders used to top
 * up the number of conversations, because that step counts what the earlier ones have filed.
 * Notices for single users come last.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { ConversationKind, ConversationScope } from "#sdk/gen/communications/v1/conversations_pb";
import { NotificationSchema } from "#sdk/gen/communications/v1/notifications_pb";
import { ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { seedChat } from "./conversation-builder";
import { dayAt } from "./days";
import { CUSTOMER_CHATS, seedCustomerChats, seedOfficeChats, talkerOf } from "./office-chats";
import type { SeedWorld } from "./order-builder";
import { seedOrderEmails } from "./order-emails";

type Talk = [from: "driver" | "office", text: string][];

/**
 * Written from the fleet's side only by role; seedDriverChat puts the real driver and dispatcher
 * in place of "driver" and "office".
 */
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

/** What people wrote to each other, and the first notices in everyone's inbox. */
export function seedChats(world: SeedWorld, atLeast: number): void {
  const { store } = world;
  // An order takes part once it belongs to a tour and is no longer pending. Delivered orders with
  // a tour pass this test too.
  const planned = store.orders
    .list("org-rheinland")
    .filter(({ status, tourId }) => tourId !== "" && status !== OrderStatus.PENDING);
  // Customers ask about what is on the road.
  const isOnRoad = ({ status }: Order) => status === OrderStatus.IN_TRANSIT;
  // Orders in transit move to the front and the rest follow, both in the order the store gave
  // them. The slices below therefore use up the orders on the road first.
  const underWay = [...planned.filter(isOnRoad), ...planned.filter((order) => !isOnRoad(order))];
  seedCustomerChats(world, underWay.slice(0, CUSTOMER_CHATS));
  // 24 is the end position, not a count: customer and driver chats together cover at most the
  // first 24 orders, and no order gets both.
  for (const [index, order] of underWay.slice(CUSTOMER_CHATS, 24).entries()) seedDriverChat(world, order, index);
  seedOfficeChats(world);
  seedOrderEmails(world, underWay);
  const delivered = store.orders.list("org-rheinland").filter(({ status }) => status === OrderStatus.COMPLETED);
  // Chats about an order have the id chat- plus the order's id. The check is needed because a
  // delivered order may already have its chat from the steps above.
  const isQuiet = ({ id }: Order) => !store.conversations.get(`chat-${id}`);
  // With 40 conversations and atLeast at 100, 60 are missing; with 120 there are none, and the
  // zero keeps slice from counting from the end. Too few quiet delivered orders leave the total
  // below atLeast.
  const missing = Math.max(0, atLeast - store.conversations.size);
  seedCustomerChats(world, delivered.filter(isQuiet).slice(0, missing), 1);
  seedNotices(world);
}

function seedDriverChat(world: SeedWorld, order: Order, index: number): void {
  const talk = TALKS[index % TALKS.length] as Talk;
  const driver = talkerOf(world, order.assignment?.driverUserId ?? "", "org-rheinland", ParticipantRole.DRIVER);
  const office = talkerOf(world, "user-tobias", "org-rheinland", ParticipantRole.DISPATCHER);
  // The first chat begins 110 minutes ago, the next 165. Lines follow three minutes apart, so the
  // first one runs at 110, 107 and 104, and even the longest talk ends well before now.
  const begun = 55 * (index + 2);
  seedChat(world, {
    id: `chat-${order.id}`,
    organizationId: order.organizationId,
    kind: ConversationKind.ORDER,
    scope: ConversationScope.ORDER,
    orderId: order.id,
    subject: order.internalReference,
    talkers: [driver, office],
    lines: talk.map(([from, text], line) => [from === "driver" ? driver : office, begun - line * 3, text]),
    // The latest one is still unread in the office.
    unread: index === 0 ? [[office, 1]] : [],
  });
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
      "Angebot von Rheinland Transporte GmbH",
      `${offer?.pickup?.address} → ${offer?.dropoff?.address}`,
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
  // Ids are numbered across all users. The times are yesterday from 16:00 in steps of seven
  // minutes, and the channel is the part of the kind before the dot: "tour.released" goes to
  // "tour".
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
    // Filed under the recipient, not under an organization as the conversations are.
    store.notifications.put(notification.id, notification, userId);
  }
}
