import type { Platform } from "#platform";

/** The orders that come from now on. */
export function newOrders({ store }: Platform) {
  const before = new Set(store.orders.list().map(({ id }) => id));
  return () => store.orders.list().filter(({ id }) => !before.has(id));
}
