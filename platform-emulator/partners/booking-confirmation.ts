import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { trackingUrl } from "../orders/tracking-page";

const languageKey = (orderId: string) => `booking-language/${orderId}`;

/** Remembers in which language a booking page was read: its customer may pay later, elsewhere. */
export function keepBookingLanguage({ store }: Backend, { id }: Order, locale: string): void {
  store.values.set(languageKey(id), locale.startsWith("de") ? "de" : "en");
}

/** Tells whoever has booked on a fleet's page that it has the order, and where he can follow it. */
export function confirmBooking(backend: Backend, order: Order): void {
  const to = order.bookerContact?.email;
  if (order.bookingChannel !== "public" || !to) return;
  const fleet = backend.accounts.organization.find(({ id }) => id === order.organizationId);
  const isGerman = backend.store.values.get(languageKey(order.id)) === "de";
  const subject = isGerman ? `${fleet?.name} hat Ihren Auftrag erhalten` : `${fleet?.name} has received your order`;
  backend.deliver({ to, kind: "email", subject, text: trackingUrl(backend, order) });
}
