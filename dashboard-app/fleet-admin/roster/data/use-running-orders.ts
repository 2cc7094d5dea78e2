/*
 * Reads the orders in transit and the accepted ones as two lists, renewed every 60 seconds, and
 * hands them out as one query result.
 */
import { useMemo } from "react";
import { readTogether } from "#app/runtime/reading";
import { useInternalOrdersList } from "#app/tours";

const REFRESH_MS = 60_000;
const PAGE_SIZE = 100;

/** The orders that the fleet's drivers have: those under way first. */
export function useRunningOrders() {
  const page = { allPages: true, pageSize: PAGE_SIZE };
  const options = { refetchInterval: REFRESH_MS };
  const underWay = useInternalOrdersList({ ...page, statusFilter: "in_transit" }, options);
  const accepted = useInternalOrdersList({ ...page, statusFilter: "accepted" }, options);
  // Stays undefined until both lists are there, so nobody takes half of the orders for the whole.
  const orders = useMemo(
    () => underWay.data && accepted.data && [...underWay.data.orders, ...accepted.data.orders],
    [underWay.data, accepted.data],
  );
  return { ...readTogether({ underWay, accepted }), data: orders };
}
