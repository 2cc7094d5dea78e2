const OPERATIONS_PATH = "/business/operations";

export type OperationsSearch = Partial<Record<"site" | "date" | "view" | "period" | "orderId", string | undefined>>;

/** The page's address after some changes. What is empty leaves it. */
export function operationsHref(current: URLSearchParams, changes: OperationsSearch): string {
  const search = new URLSearchParams(current);
  for (const [name, value] of Object.entries(changes)) {
    if (value) search.set(name, value);
    else search.delete(name);
  }
  return search.size > 0 ? `${OPERATIONS_PATH}?${search}` : OPERATIONS_PATH;
}

/** Where an order is placed that begins or ends at the site. */
export function newOrderHref(facilityId: string, poolId: string | undefined, direction: "pickup" | "dropoff"): string {
  if (!poolId) return "/business";
  const search = new URLSearchParams({ facilityId, capacityPoolId: poolId, facilityDirection: direction });
  return `/business?${search}`;
}
