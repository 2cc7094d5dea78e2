import type { FleetDriver } from "#app/fleet/drivers";
import { routeStops } from "#app/orders";
import { splitDisplayAddress, townOf } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

export const ROSTER_TABS = ["all", "online", "offline", "pending"] as const;
export type RosterTab = (typeof ROSTER_TABS)[number];

/** Whoever drives an order is online too. */
export const isOnRosterTab = ({ status }: Pick<FleetDriver, "status">, tab: RosterTab): boolean =>
  tab === "all" || status === tab || (tab === "online" && status === "busy");

/** Finds drivers by their names and e-mail addresses; every word has to be there. */
export function matchesDriverSearch({ name, email }: Pick<FleetDriver, "name" | "email">, search: string): boolean {
  const text = `${name} ${email ?? ""}`.toLocaleLowerCase();
  return search
    .toLocaleLowerCase()
    .split(/\s+/)
    .every((word) => text.includes(word));
}

/** The towns at both ends of a route, without their postcodes: "Köln → Bonn". */
export function routeTowns(order: Pick<Order, "pickup" | "stops" | "dropoff">): string {
  const stops = routeStops(order);
  const towns = [stops[0], stops.at(-1)].flatMap((stop) => {
    const { street, locality } = splitDisplayAddress(stop?.location?.address);
    return townOf(locality ?? street) || [];
  });
  return [...new Set(towns)].join(" → ");
}
