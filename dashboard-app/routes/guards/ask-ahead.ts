import { type OrdersQueryParams, ordersQueryOf, prefetchOrders } from "#app/orders";
import { normalizePath, stripLocalePrefix } from "#app/runtime";
import { ordersSearch } from "../search";
import type { GuardInput } from "./guard-input";
import { lookUpRoles } from "./membership";
import { lookUpOrganizationType, lookUpSession } from "./workspace-session";

/** The pages that begin with a list of orders. */
const ORDER_LISTS: Partial<Record<string, OrdersQueryParams>> = {
  "/orders": { includeLinkedGuestBookings: true },
  "/business/orders": {},
  "/fleet/orders": {},
};

/**
 * Sends side by side what the guards of a page ask one after the other, and the request for its orders with it. The guards
 * decide as ever, and find their answers on the way.
 */
export async function askAhead(input: GuardInput): Promise<void> {
  const organizationId = (await lookUpSession(input))?.organizationId;
  if (!organizationId) return;
  const path = stripLocalePrefix(normalizePath(input.pathname));
  const orders = ORDER_LISTS[path];
  // The page itself says what went wrong.
  if (orders) prefetchOrders(input.queryClient, { ...ordersQueryOf(ordersSearch(input.search)), ...orders });
  const workspace = (["business", "fleet"] as const).find((name) => path.split("/")[1] === name);
  await Promise.all([
    lookUpOrganizationType(input, organizationId),
    workspace && lookUpRoles(input, organizationId, workspace),
  ]);
}
