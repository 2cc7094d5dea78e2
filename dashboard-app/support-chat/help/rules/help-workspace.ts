/*
 * Holds the paths and help centre collections per workspace, the status key of an order and the
 * editing of address parameters, all without state. `satisfies` stops a new HelpContext from
 * compiling until both tables have an entry for it.
 */
import { orderExecutionOutcome, orderStatusKey } from "#app/orders";

export type HelpContext = "personal" | "business" | "fleet";

export const HELP_WORKSPACE_PATHS = {
  personal: { inbox: "/inbox", orders: "/orders" },
  business: { inbox: "/business/inbox", orders: "/business/orders" },
  fleet: { inbox: "/fleet/inbox", orders: "/fleet/orders" },
} as const satisfies Record<HelpContext, { inbox: string; orders: string }>;

export const HELP_CENTER_COLLECTIONS = {
  personal: "/customer",
  business: "/customer",
  fleet: "/delivery-fleet",
} as const satisfies Record<HelpContext, string>;

/** How an order stands, as a key below `helpSupport.status`. */
export const orderHelpStatusKey = (order: Parameters<typeof orderExecutionOutcome>[0]) =>
  orderExecutionOutcome(order) ?? orderStatusKey(order.status) ?? "pending";

/** An address with some of its parameters changed; without any left, the bare path. */
export function hrefWith(pathname: string, params: URLSearchParams, changes: Record<string, string | null>): string {
  // Works on a copy, so the caller's parameters stay as they were.
  const changed = new URLSearchParams(params);
  for (const [name, value] of Object.entries(changes)) {
    if (value === null) changed.delete(name);
    else changed.set(name, value);
  }
  // From `chat=open`, the change `{ chat: null }` leaves nothing and gives `/help`; with `case=7`
  // beside it, the result is `/help?case=7`.
  return changed.size > 0 ? `${pathname}?${changed}` : pathname;
}
