/*
 * Seeds the chats around the fleet and its customers by handing talkers, lines and unread counts
 * to `seedChat`. `seedCustomerChats` deals a few fixed scripts out to the orders it is given and
 * moves each round further into the past. `seedOfficeChats` writes the other chats one by one, and
 * those tied to an order appear only if such an order is in the store. Users come from the account
 * table through `talkerOf`, so they must be seeded first.
 */
import { ConversationKind, ConversationScope } from "#sdk/gen/communications/v1/conversations_pb";
import { ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { seedChat, type Talker } from "./conversation-builder";
import type { SeedWorld } from "./order-builder";

const { AUTOMATION, CUSTOMER, DISPATCHER, DRIVER, SYSTEM } = ParticipantRole;
const FLEET = "org-rheinland";

const platform: Talker = { key: "system:platform", name: "System", role: SYSTEM };

/** A user as he takes part in chats. */
export function talkerOf(
  { accounts }: SeedWorld,
  userId: string,
  organizationId: string,
  role: ParticipantRole,
): Talker {
  // An unknown id does not fail: the talker then has an empty name and no phone attribute, because
  // spreading an empty string adds nothing. `seedCustomerChats` relies on this for orders without
  // a driver.
  const user = accounts.user.find(({ id }) => id === userId);
  const phone = String(user?.phoneNumber ?? "");
  return {
    key: `user:${userId}`,
    name: String(user?.name ?? ""),
    role,
    organizationId,
    ...(phone && { attributes: { phone } }),
  };
}

/**
 * The key depends on the organization alone, so separate calls for the same one describe the same
 * participant.
 */
const deskOf = (organizationId: string, name: string): Talker => ({
  key: `${organizationId}:dispatch`,
  name,
  role: DISPATCHER,
  organizationId,
});

type CustomerTalk = {
  /**
   * Lines run from oldest to newest, so the minutes fall from one to the next. Each `from` must be
   * a key of the `talkers` object in `seedCustomerChats`.
   */
  lines: [from: "customer" | "driver" | "desk" | "system", minutesAgo: number, text: string][];
  /**
   * Counts messages the dispatch desk has not read; left out, it means none.
   */
  unread?: number;
};

const CUSTOMER_TALKS: CustomerTalk[] = [
  {
    lines: [
      ["customer", 132, "Guten Morgen, wann können wir mit der Lieferung rechnen?"],
      ["desk", 126, "Zwischen 14 und 15 Uhr. Haben Sie eine Rampe oder braucht der Fahrer die Hebebühne?"],
      ["customer", 124, "Hinten ist eine Rampe, die Einfahrt liegt in der Seitenstraße."],
      ["system", 94, "Die Ware ist geladen."],
      ["driver", 41, "Das Laden hat länger gedauert. Ich bin gegen 14:20 Uhr da."],
      ["desk", 32, "Danke! Passt 14:20 Uhr für Sie noch?"],
      ["customer", 21, "Ja, die Rampe ist bis 15 Uhr frei."],
      ["customer", 20, "Können Sie zehn Minuten vorher anrufen?"],
    ],
    unread: 2,
  },
  {
    lines: [
      ["customer", 190, "Bei uns wird heute die Zufahrt asphaltiert. Bitte über Tor 2 anliefern."],
      ["desk", 183, "Danke für den Hinweis, der Fahrer weiß Bescheid."],
      ["driver", 180, "Alles klar, Tor 2."],
      ["customer", 168, "Tor 2 ist ab 14 Uhr offen."],
      ["desk", 166, "Perfekt, bis dahin sind wir da."],
    ],
  },
  {
    lines: [
      ["customer", 1520, "Auf dem Lieferschein fehlt unsere Bestellnummer 4500-1187. Können Sie die noch eintragen?"],
      ["desk", 1511, "Ist nachgetragen. Den neuen Lieferschein finden Sie beim Auftrag."],
      ["customer", 1502, "Vielen Dank, das ging schnell!"],
    ],
  },
];

/**
 * The size of one full round: with this many orders, each script is used exactly once.
 */
export const CUSTOMER_CHATS = CUSTOMER_TALKS.length;

/**
 * Added to every line of a script once per round, so repeated scripts do not carry the same times.
 */
const MINUTES_BETWEEN_ROUNDS = 45;
/** Older questions have been read. */
const UNREAD_ROUNDS = 20;

/** Customers ask the dispatch desk where their goods are; the driver reads along. Each round of talks is older than the last. */
export function seedCustomerChats(world: SeedWorld, orders: readonly Order[], firstRound = 0): void {
  const desk = deskOf(FLEET, "Rheinland Transporte Disposition");
  for (const [index, order] of orders.entries()) {
    // With `firstRound` 2, the order at index 7 falls into round 4 and gets the second script,
    // whose first line moves from 190 to 370 minutes ago. A caller that seeds in batches passes
    // `firstRound` to go on where the last batch ended. Rounds 0 to 19 keep their unread messages.
    const round = firstRound + Math.floor(index / CUSTOMER_TALKS.length);
    const { lines, unread = 0 } = CUSTOMER_TALKS[index % CUSTOMER_TALKS.length] as CustomerTalk;
    // The contact at the last waypoint does the asking. An empty name falls back to the fixed one
    // just as a missing name does, while a missing phone becomes empty text.
    const contact = order.waypointDetails.at(-1)?.contact;
    const customer: Talker = {
      key: `external:${order.id}`,
      name: contact?.name || "Petra Lohmann",
      role: CUSTOMER,
      attributes: { phone: contact?.phone ?? "" },
    };
    const driver = talkerOf(world, order.assignment?.driverUserId ?? "", FLEET, DRIVER);
    // Maps the words in the scripts to talkers. The system has lines to say but is not listed
    // among the chat's talkers below.
    const talkers = { customer, driver, desk, system: platform };
    seedChat(world, {
      id: `chat-${order.id}`,
      organizationId: FLEET,
      kind: ConversationKind.ORDER,
      scope: ConversationScope.ORDER,
      orderId: order.id,
      subject: order.internalReference,
      talkers: [customer, driver, desk],
      lines: lines.map(([from, minutesAgo, text]) => [
        talkers[from],
        minutesAgo + round * MINUTES_BETWEEN_ROUNDS,
        text,
      ]),
      unread: [[desk, round < UNREAD_ROUNDS ? unread : 0]],
    });
  }
}

/** Colleagues, partners, and the chats of those who order or drive. */
export function seedOfficeChats(world: SeedWorld): void {
  const inFleet = (userId: string, role = DISPATCHER) => talkerOf(world, userId, FLEET, role);
  const [tobias, renate, sabine] = [inFleet("user-tobias"), inFleet("user-renate"), inFleet("user-sabine")];
  const anton = inFleet("user-driver-01", DRIVER);
  // Shared by the direct chats, which spread it first so that their own fields can replace it.
  const direct = { organizationId: FLEET, kind: ConversationKind.DIRECT, scope: ConversationScope.ORG_DM };

  seedChat(world, {
    id: "group-early-shift",
    organizationId: FLEET,
    kind: ConversationKind.DIRECT,
    scope: ConversationScope.ORG_GROUP,
    subject: "Disposition Frühschicht",
    talkers: [tobias, renate, sabine],
    lines: [
      [sabine, 310, "Guten Morgen! Heute sind zwei Fahrer krank, bitte die Touren nach Bonn zusammenlegen."],
      [tobias, 302, "Mache ich. Ayla übernimmt die Stopps in Bad Godesberg."],
      [renate, 86, "K-RT 330 steht in der Werkstatt, frühestens morgen wieder da."],
    ],
    unread: [[tobias, 1]],
  });
  // The ids of direct chats name the organization and then both users in alphabetical order,
  // whatever the order in `talkers`. Keep to this when adding one, so that a pair has a single id.
  seedChat(world, {
    ...direct,
    id: "direct-org-rheinland-user_user-driver-01-user_user-tobias",
    talkers: [tobias, anton],
    lines: [
      [anton, 1290, "Tour ist fertig, der Wagen ist getankt."],
      [tobias, 1284, "Danke, Anton. Morgen 6:30 Uhr ab Depot."],
      [anton, 1280, "Passt, bis morgen."],
    ],
  });
  seedChat(world, {
    ...direct,
    id: "direct-org-rheinland-user_user-renate-user_user-tobias",
    talkers: [tobias, renate],
    lines: [
      [tobias, 2890, "Kannst du am Freitag die Tour nach Bonn übernehmen?"],
      [renate, 2875, "Ja, ich trage mich ein."],
    ],
  });
  // The other side is the partner's whole desk rather than a person. It is built twice here, and
  // the shared key ties the line to the talker.
  seedChat(world, {
    id: "partners-lahn",
    organizationId: FLEET,
    kind: ConversationKind.DIRECT,
    scope: ConversationScope.INTERORG_GROUP,
    subject: "Lahn Kurier GmbH",
    talkers: [tobias, deskOf("org-lahn", "Lahn Kurier GmbH")],
    lines: [
      [tobias, 1650, "Habt ihr morgen einen 12-Tonner frei? Koblenz nach Limburg, acht Paletten."],
      [deskOf("org-lahn", "Lahn Kurier GmbH"), 1634, "Ja, ab 9 Uhr. Schick uns den Auftrag."],
    ],
  });

  // The AI answers first; a colleague can take over.
  const asker: Talker = { key: "external:support-kuhn", name: "Martin Kuhn", role: CUSTOMER };
  // Neither side of this chat has a row in the account table, so both are written out by hand
  // instead of going through `talkerOf`.
  const ai: Talker = { key: "automation:support", name: "Trovela AI", role: AUTOMATION };
  seedChat(world, {
    id: "support-kuhn",
    organizationId: FLEET,
    kind: ConversationKind.SUPPORT,
    scope: ConversationScope.SUPPORT_CASE,
    subject: "Martin Kuhn",
    talkers: [asker, ai],
    lines: [
      [asker, 1710, "Transportieren Sie auch Klaviere? Es geht um den zweiten Stock ohne Aufzug."],
      [ai, 1709, "Ja. Für das Tragen braucht es zwei Personen. Wie schwer ist das Klavier ungefähr?"],
      [asker, 1705, "Etwa 230 kg."],
      [ai, 1704, "Danke. Nennen Sie mir bitte noch Abhol- und Lieferadresse."],
    ],
  });

  const emre = talkerOf(world, "user-emre", "org-yildiz", DRIVER);
  const miriam = talkerOf(world, "user-miriam", "org-bergmann", CUSTOMER);
  const karsten = talkerOf(world, "user-karsten", "org-bergmann", CUSTOMER);
  // The first order of this organization that the driver is assigned to. It has to be seeded
  // before, or the chat is left out.
  const kitchen = world.store.orders
    .list("org-bergmann")
    .find(({ assignment }) => assignment?.driverUserId === "user-emre");
  const orderChat = { kind: ConversationKind.ORDER, scope: ConversationScope.ORDER };
  // A condition instead of an early return, because the chats further down do not depend on this
  // order.
  if (kitchen) {
    seedChat(world, {
      ...orderChat,
      id: `chat-${kitchen.id}`,
      organizationId: "org-bergmann",
      orderId: kitchen.id,
      talkers: [miriam, emre],
      lines: [
        [emre, 65, "Ich bin unterwegs zu Ihnen. Wo kann ich zum Laden parken?"],
        [miriam, 61, "Direkt am Lagertor, die Küche steht schon bereit."],
        [emre, 12, "Bin in fünf Minuten da."],
      ],
      unread: [[miriam, 1]],
    });
  }
  // `organizationId` has to stand after the spread, or the chat would belong to the fleet.
  seedChat(world, {
    ...direct,
    organizationId: "org-bergmann",
    id: "direct-org-bergmann-user_user-karsten-user_user-miriam",
    talkers: [karsten, miriam],
    lines: [[karsten, 1400, "Bitte die Küche für Familie Sommer bis Donnerstag einplanen."]],
  });

  const jana = talkerOf(world, "user-jana", "org-hoffmann", CUSTOMER);
  const move = world.store.orders
    .list("org-hoffmann")
    .find(({ assignment }) => assignment?.driverUserId === "user-emre");
  // Returning is possible here because only this last chat follows. A chat added below would be
  // skipped whenever the order is missing.
  if (!move) return;
  seedChat(world, {
    ...orderChat,
    id: `chat-${move.id}`,
    organizationId: "org-hoffmann",
    orderId: move.id,
    talkers: [jana, emre],
    lines: [
      [emre, 4390, "Hallo, ich stehe unten. Gibt es einen Aufzug?"],
      [jana, 4388, "Ja, rechts neben dem Eingang. Ich komme runter."],
      [emre, 4300, "Das Sofa steht. Danke und viel Freude damit!"],
    ],
  });
}
