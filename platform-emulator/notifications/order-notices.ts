/*
 * Turns what has happened to an order into a German and an English text and hands both to notify,
 * which picks the language of the recipient. Two tables hold the texts as functions of the order
 * and a name, and their keys are also the kinds under which notices are stored. notifyAboutOrder
 * writes to one user whom its caller names. notifyDispatchers first works out which fleets are
 * concerned, then writes to each member who may dispatch there.
 */
import { type Order, OrderCancellationKind } from "#sdk/gen/orders/v1/order_pb";
import { type Caller, describeCaller } from "../auth/caller";
import type { Backend } from "../backend";
import { isOfFleet } from "../orders/order-access";
import { moneyOf } from "../orders/order-money";
import { hasPermission } from "../rpc/caller-context";
import { notify } from "./notify";

/**
 * The name is that of whoever acted, such as a driver or a carrier. A text that does not need it
 * may leave the parameter out and still fits this type.
 */
type Text = (order: Order, name: string) => [title: string, body: string];

/**
 * A missing stop leaves its side of the arrow empty instead of failing.
 */
const routeText = ({ pickup, dropoff }: Order) => `${pickup?.address ?? ""} → ${dropoff?.address ?? ""}`;

const pickupFormat = { weekday: "short", day: "numeric", month: "long", hour: "2-digit", minute: "2-digit" } as const;
/**
 * Without a scheduled time this gives no text, and callers supply their own words. The time zone
 * is fixed so that the text does not depend on where the server runs: 12:00 UTC reads as 14:00 in
 * July and as 13:00 in January.
 */
const pickupText = ({ scheduledTime }: Order, locale: string) =>
  scheduledTime && new Date(scheduledTime).toLocaleString(locale, { ...pickupFormat, timeZone: "Europe/Berlin" });

/** When the goods are fetched, and from where to where. */
const plan = {
  // The || replaces both an undefined and an empty pickup text, so the line stays readable while
  // the time is open.
  de: (order: Order) => `Abholung ${pickupText(order, "de-DE") || "noch offen"} · ${routeText(order)}`,
  en: (order: Order) => `Pickup ${pickupText(order, "en-GB") || "still open"} · ${routeText(order)}`,
};

/** What the customer owes now. */
const priceText = (order: Order, locale: string) =>
  new Intl.NumberFormat(locale, { style: "currency", currency: order.fareTotal?.currency || "EUR" }).format(
    Number(moneyOf(order).due) / 100,
  );

/**
 * An order without cancellation details counts as cancelled in the ordinary way.
 */
const isUnserved = ({ cancellation }: Order) => cancellation?.kind === OrderCancellationKind.NO_DRIVER_FOUND;

/**
 * The satisfies clause demands both languages for each kind, yet keeps the exact keys, from which
 * notifyAboutOrder takes the kinds it accepts. A kind whose text uses the name needs one passed
 * in, since the default there is empty.
 */
const NOTICES = {
  "order.assigned": {
    de: (order) => ["Neuer Auftrag für Sie", plan.de(order)],
    en: (order) => ["A new order for you", plan.en(order)],
  },
  "order.carrier_offered": {
    de: (order, name) => [`Angebot von ${name}`, plan.de(order)],
    en: (order, name) => [`Offer from ${name}`, plan.en(order)],
  },
  "order.carrier_declined": {
    de: (order, name) => [`${name} lehnt Ihr Angebot ab`, routeText(order)],
    en: (order, name) => [`${name} declines your offer`, routeText(order)],
  },
  "order.carrier_offer_expired": {
    de: (order, name) => [`${name} hat auf Ihr Angebot nicht geantwortet`, routeText(order)],
    en: (order, name) => [`${name} has not answered your offer`, routeText(order)],
  },
  "order.claim_ended": {
    de: (order) => ["Kein Fahrer zugewiesen: Der Auftrag ist wieder auf dem Marktplatz", routeText(order)],
    en: (order) => ["No driver assigned: the order is back on the marketplace", routeText(order)],
  },
  "order.driver_found": {
    de: (order, name) => [`${name} übernimmt Ihren Transport`, routeText(order)],
    en: (order, name) => [`${name} takes your transport`, routeText(order)],
  },
  "order.cancelled": {
    de: (order) => [
      isUnserved(order) ? "Kein Fahrer gefunden, Auftrag storniert" : "Auftrag storniert",
      routeText(order),
    ],
    en: (order) => [isUnserved(order) ? "No driver found, order cancelled" : "Order cancelled", routeText(order)],
  },
  "order.job_accepted": {
    de: (order, name) => [`${name} hat einen Auftrag angenommen`, routeText(order)],
    en: (order, name) => [`${name} has accepted a job`, routeText(order)],
  },
  "order.pickup_reminder": {
    de: (order) => [`Abholung ${pickupText(order, "de-DE")}`, routeText(order)],
    en: (order) => [`Pickup ${pickupText(order, "en-GB")}`, routeText(order)],
  },
  "order.price_changed": {
    de: (order) => [`Neuer Preis: ${priceText(order, "de-DE")}`, routeText(order)],
    en: (order) => [`New price: ${priceText(order, "en-GB")}`, routeText(order)],
  },
  "order.rescheduled": {
    de: (order) => ["Neue Zeiten", plan.de(order)],
    en: (order) => ["New times", plan.en(order)],
  },
  "order.route_updated": {
    de: (order) => ["Route geändert", routeText(order)],
    en: (order) => ["Route updated", routeText(order)],
  },
  "order.taken_away": {
    de: (order) => ["Ein Auftrag wurde neu vergeben", plan.de(order)],
    en: (order) => ["One of your orders was reassigned", plan.en(order)],
  },
  "order.delivered": {
    de: (order) => ["Zugestellt", routeText(order)],
    en: (order) => ["Delivered", routeText(order)],
  },
} as const satisfies Record<string, Record<"de" | "en", Text>>;

/**
 * Kept apart from NOTICES so that the types tell the two routes apart: these kinds are accepted by
 * notifyDispatchers and not by notifyAboutOrder.
 */
const ROAD_NEWS = {
  "tour.stop_not_possible": {
    de: (order, name) => [`${name} wartet auf eine Entscheidung`, `Ein Stopp ist nicht möglich: ${routeText(order)}`],
    en: (order, name) => [`${name} waits for a decision`, `A stop is not possible: ${routeText(order)}`],
  },
  "order.issue_status_changed": {
    de: (order, name) => [`${name} meldet ein Problem`, routeText(order)],
    en: (order, name) => [`${name} reports an issue`, routeText(order)],
  },
} as const satisfies Record<string, Record<"de" | "en", Text>>;

/** Everybody who dispatches for a fleet, or the driver who is one himself. */
export const dispatchersOf = (accounts: Backend["accounts"], organizationId: string): Caller[] =>
  accounts.member
    .filter((row) => row.organizationId === organizationId)
    .map(({ userId }) => describeCaller(accounts, String(userId), organizationId))
    .filter((caller) => caller !== undefined)
    .filter((caller) => hasPermission(caller, "fleetControl"));

/**
 * Tells everybody who dispatches for the driver's fleet what he has met on the road, and a partner's contractor too, since only
 * he can waive a proof. What a customer reports concerns the fleet that he has booked.
 */
export function notifyDispatchers(
  backend: Backend,
  kind: keyof typeof ROAD_NEWS,
  order: Order,
  { customerName, ...report }: { issueId?: string; customerName?: string } = {},
): void {
  // An order that nobody is assigned to yields empty strings here, so the lines below need no
  // check of their own.
  const { organizationId = "", snapshotName = "" } = order.assignment ?? {};
  // When a customer reports, his name stands in the title in place of the assigned driver's.
  const name = customerName ?? snapshotName;
  const contractorIds = isOfFleet(order) ? [order.organizationId] : [];
  // The assigned fleet is told only when no customerName is given; the order's own organization is
  // added whenever isOfFleet holds. The set removes doubles: if both are fleet A, its dispatchers
  // are gone through once. Even an empty customerName counts as a customer's report, since the
  // test is for undefined.
  const fleetIds = new Set([...(customerName === undefined ? [organizationId] : []), ...contractorIds]);
  const { de, en } = ROAD_NEWS[kind];
  // The customerName was taken out of report above, so only an issueId can travel along in the
  // data.
  const notice = {
    kind,
    text: { de: de(order, name), en: en(order, name) },
    data: { orderId: order.id, tourId: order.tourId, ...report },
  };
  for (const fleetId of fleetIds) {
    for (const { userId } of dispatchersOf(backend.accounts, fleetId)) notify(backend, userId, notice);
  }
}

/** Tells a person what has happened to an order. */
export function notifyAboutOrder(
  backend: Backend,
  userId: string,
  kind: keyof typeof NOTICES,
  order: Order,
  name = "",
): void {
  const { de, en } = NOTICES[kind];
  // Whoever has lost an order cannot open it any more.
  const data: Record<string, string> = kind === "order.taken_away" ? {} : { orderId: order.id };
  // The orderId in the data also lets notify recognize repeated changes: two new prices for one
  // order within a minute share one notice while it is unread, whereas those for two orders stay
  // apart.
  notify(backend, userId, { kind, text: { de: de(order, name), en: en(order, name) }, data });
}
