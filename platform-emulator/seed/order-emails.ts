/*
 * Seeds the dispatchers' e-mail review with up to three conversations: an incomplete new order, a
 * changed tour and a cancelled tour. What was read from each mail is flattened into text
 * attributes, which also carry the ids that tie a conversation to its order. The tour mails need
 * orders that are already under way, so those must be seeded first. With an empty list only the
 * new order appears.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { ConversationKind, ConversationScope } from "#sdk/gen/communications/v1/conversations_pb";
import { ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";
import {
  IntakeTourChangeItemKind,
  IntakeTourChangeReviewReason,
  IntakeTourChangeSchema,
  IntakeTourChangeState,
  type Order,
} from "#sdk/gen/orders/v1/order_pb";
import { seedChat, type Talker } from "./conversation-builder";
import { dateText, dayAt } from "./days";
import type { SeedWorld } from "./order-builder";
import { idOfName } from "./sites";

/**
 * Owner of every conversation here, and also part of the desk's key.
 */
const organizationId = "org-rheinland";
/**
 * The receiving side in all three conversations.
 */
const desk: Talker = {
  key: `${organizationId}:dispatch`,
  name: "Rheinland Transporte Disposition",
  role: ParticipantRole.DISPATCHER,
  organizationId,
};
/**
 * Spread into each conversation so that all of them land in the same review list.
 */
const review = {
  organizationId,
  kind: ConversationKind.ORDER,
  scope: ConversationScope.EMAIL_ORDER_REVIEW,
};

/**
 * Attributes hold text, so strings pass unchanged and everything else becomes JSON: reason stays
 * incomplete under email_intake.reason, while a list such as missing_fields becomes its JSON text.
 * Values have to be serializable, as JSON.stringify throws on a bigint and returns undefined for
 * undefined.
 */
const attributesOf = (fields: Record<string, unknown>) =>
  Object.fromEntries(
    Object.entries(fields).map(([name, value]) => [
      `email_intake.${name}`,
      typeof value === "string" ? value : JSON.stringify(value),
    ]),
  );

/** Orders that came by e-mail and need a look, and news of customers' tours. */
export function seedOrderEmails(world: SeedWorld, underWay: readonly Order[]): void {
  // The first conversation needs no order and comes before the early returns, so it is there in
  // any case.
  const { now, store } = world;
  const roastery: Talker = {
    key: "external:ellerkamp",
    name: "Kaffeerösterei Ellerkamp",
    role: ParticipantRole.CUSTOMER,
  };
  // Worked out from now, so that the dates read from the mail agree with its "morgen" whenever the
  // seed runs.
  const tomorrow = dateText(now, 1);
  // The extraction and the complaints about it belong together: dropoff carries no contact_phone,
  // which is what missing_fields reports, and field_issues points to values that are present but
  // doubtful. Whoever edits one has to adjust the other.
  seedChat(world, {
    ...review,
    id: idOfName("order-email", "ellerkamp"),
    subject: "Auftrag per E-Mail: Ellerkamp",
    talkers: [roastery, desk],
    lines: [
      [
        roastery,
        74,
        "Guten Tag,\nbitte holen Sie morgen ab 9 Uhr sechs Paletten Rohkaffee bei uns ab, Zustellung in Bonn.\nDie Packliste hängt an.\n\nMit freundlichen Grüßen\nJule Ellerkamp",
      ],
    ],
    unread: [[desk, 1]],
    attributes: attributesOf({
      reason: "incomplete",
      subject: "Abholung morgen, 6 Paletten",
      body_excerpt: "bitte holen Sie morgen ab 9 Uhr sechs Paletten Rohkaffee bei uns ab",
      confidence: "0.82",
      extraction: {
        customer: { name: "Jule Ellerkamp", email: "versand@ellerkamp.example", phone: "+4922155507311" },
        pickup: {
          address: "Lindenallee 12, 50968 Köln",
          contact_name: "Jule Ellerkamp",
          contact_phone: "+4922155507311",
          arrival_date: tomorrow,
          arrival_from: "09:00",
        },
        dropoff: { address: "Bornheimer Straße 180, 53119 Bonn", contact_name: "Café Seitenblick" },
        requested_pickup_date: tomorrow,
        requested_pickup_time: "09:00",
        shipment_summary: "6 Paletten Rohkaffee",
        reference: "ELK-2207",
        vehicle_hint: "Lkw mit Hebebühne",
        notes: "Anlieferung über den Hof.",
      },
      missing_fields: ["dropoff.contact_phone"],
      field_issues: [
        {
          field: "dropoff.address",
          validation: "uncertain",
          evidence: [{ source: "attachment", attachment_name: "Packliste.pdf", page: 1 }],
        },
        { field: "vehicle_hint", validation: "conflicting", evidence: [{ source: "email_body" }] },
      ],
      attachments: ["Packliste.pdf"],
      attachment_keys: ["email-ellerkamp/packliste"],
      blocked_attachments: ["Signatur.html"],
    }),
  });

  // The tour change goes to the last order in the list, so the caller's ordering decides which one
  // it is.
  const changed = underWay.at(-1);
  // Leaves out the cancelled tour as well, since an empty list has no order for that either.
  if (!changed) return;
  const dispatch: Talker = { key: "external:morgenrot", name: "Versand Morgenrot", role: ParticipantRole.CUSTOMER };
  // Used as store key, as the change's own id and in the attributes, which is how the conversation
  // finds its change.
  const changeId = "change-morgenrot";
  // The names follow the order of the list: the window before is 14:00 to 15:00 today, the one
  // after 16:00 to 17:30.
  const [from, to, later, latest] = [
    dayAt(now, 0, 14),
    dayAt(now, 0, 15),
    dayAt(now, 0, 16),
    dayAt(now, 0, 17, 30),
  ].map(timestampFromDate);
  // Two edits to the same waypoint, the second on the route: a later time window, and one more
  // shipment, 88134, next to the two that stay. The change waits in review because the stop has
  // already been reached.
  const change = create(IntakeTourChangeSchema, {
    id: changeId,
    orderId: changed.id,
    state: IntakeTourChangeState.REVIEW,
    reviewReason: IntakeTourChangeReviewReason.STOP_REACHED,
    items: [
      {
        kind: IntakeTourChangeItemKind.TIME_WINDOW,
        waypointIndex: 1,
        beforeWindow: { start: from, end: to },
        afterWindow: { start: later, end: latest },
      },
      {
        kind: IntakeTourChangeItemKind.SHIPMENTS,
        waypointIndex: 1,
        beforeShipments: ["88120", "88121"],
        afterShipments: ["88120", "88121", "88134"],
      },
    ],
  });
  // Filed before the conversation that refers to it by change_id.
  store.intakeTourChanges.put(changeId, change, changed.id);
  seedChat(world, {
    ...review,
    id: idOfName("order-email", "tour-change"),
    subject: "Tour 4711: neue Fassung",
    talkers: [dispatch, desk],
    lines: [[dispatch, 205, "Tour 4711 wurde geändert. Die neue Fassung gilt ab sofort."]],
    attributes: attributesOf({
      reason: "external_tms_change_review",
      tour_order_id: changed.id,
      change_id: changeId,
      extraction: { external_tms: { tour_number: "4711", system: "Morgenrot" } },
    }),
  });

  // Takes the first accepted order, which may be the changed one if no other qualifies. Its status
  // is left alone: only the mail speaks of a cancellation, and the decision is still open.
  const cancelled = underWay.find(({ status }) => status === OrderStatus.ACCEPTED);
  if (!cancelled) return;
  seedChat(world, {
    ...review,
    id: idOfName("order-email", "tour-cancelled"),
    subject: "Tour 4708: storniert",
    talkers: [dispatch, desk],
    lines: [[dispatch, 262, "Tour 4708 entfällt, der Empfänger hat heute geschlossen."]],
    attributes: attributesOf({
      reason: "external_tms_tour_cancelled",
      tour_order_id: cancelled.id,
      extraction: { external_tms: { tour_number: "4708", system: "Morgenrot" } },
    }),
  });
}
