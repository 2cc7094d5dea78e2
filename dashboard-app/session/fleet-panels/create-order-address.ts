import { type Entitlements, fleetModuleEnabled } from "../access/entitlements";

type CreateOrderType = { orderType: "platform" | "internal"; module: "platform_orders" | "internal_orders" };

/** Orders begun on the platform's pages go to the platform, all others stay in the fleet. */
export function createOrderTypeForPath(pathname: string): CreateOrderType {
  return /\/fleet\/platform(\/|$)/.test(pathname)
    ? { orderType: "platform", module: "platform_orders" }
    : { orderType: "internal", module: "internal_orders" };
}

export const canCreateOrderForPath = (pathname: string, entitlements: Entitlements): boolean =>
  fleetModuleEnabled(entitlements, createOrderTypeForPath(pathname).module);

export const isCreateOrderPanelOpen = (search: URLSearchParams): boolean => search.get("panel") === "create-order";
export const isFullCreateOrderLayout = (search: URLSearchParams): boolean => search.get("layout") === "full";

/** The same page with another query. */
function withQuery(pathname: string, search: string | URLSearchParams, change: (query: URLSearchParams) => void) {
  const query = new URLSearchParams(search);
  change(query);
  return query.size > 0 ? `${pathname}?${query}` : pathname;
}

export const withCreateOrderLayout = (pathname: string, search: string | URLSearchParams, isFull: boolean): string =>
  withQuery(pathname, search, (query) => {
    if (isFull) query.set("layout", "full");
    else query.delete("layout");
  });

/** The address that opens the panel for a new order beside a page; with `review`, at its last step. */
export const buildCreateOrderPanelHref = (
  pathname: string,
  search: string | URLSearchParams,
  { review = false }: { review?: boolean } = {},
): string =>
  withQuery(pathname, search, (query) => {
    query.set("panel", "create-order");
    query.delete("orderId");
    if (review) query.set("step", "review");
    else query.delete("step");
  });

/** The page without the panel. What came in by e-mail counts as dealt with. */
export const stripCreateOrderPanelParams = (pathname: string, search: string | URLSearchParams): string =>
  withQuery(pathname, search, (query) => {
    const isFromEmail = query.get("source") === "email-intake";
    for (const name of ["panel", "step", "layout", ...(isFromEmail ? ["source", "review"] : [])]) query.delete(name);
  });
