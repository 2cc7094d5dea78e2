import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { notify } from "./notify";

type Text = (order: Order, name: string) => [title: string, body: string];

const routeText = ({ pickup, dropoff }: Order) => `${pickup?.address ?? ""} → ${dropoff?.address ?? ""}`;

const NOTICES = {
  "order.assigned": {
    de: (order) => ["Neuer Auftrag für dich", routeText(order)],
    en: (order) => ["A new order for you", routeText(order)],
  },
  "order.carrier_offered": {
    de: (_, name) => ["Neues Angebot", `${name} bietet Ihnen einen Auftrag an.`],
    en: (_, name) => ["New offer", `${name} offers you an order.`],
  },
  "order.driver_found": {
    de: (order, name) => [`${name} übernimmt Ihren Transport`, routeText(order)],
    en: (order, name) => [`${name} takes your transport`, routeText(order)],
  },
  "order.delivered": {
    de: (order) => ["Zugestellt", routeText(order)],
    en: (order) => ["Delivered", routeText(order)],
  },
} as const satisfies Record<string, Record<"de" | "en", Text>>;

/** Tells a person what has happened to an order. */
export function notifyAboutOrder(
  backend: Backend,
  userId: string,
  kind: keyof typeof NOTICES,
  order: Order,
  name = "",
): void {
  const { de, en } = NOTICES[kind];
  notify(backend, userId, { kind, text: { de: de(order, name), en: en(order, name) }, data: { orderId: order.id } });
}
