import { useMemo } from "react";
import { useInternalOrdersList } from "#app/tours";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

const REFRESH_MS = 60_000;
const PAGE_SIZE = 100;

/** The orders that the fleet's drivers have: those under way first. */
export function useRunningOrders(): Order[] {
  const page = { allPages: true, pageSize: PAGE_SIZE };
  const options = { refetchInterval: REFRESH_MS };
  const { data: underWay } = useInternalOrdersList({ ...page, statusFilter: "in_transit" }, options);
  const { data: accepted } = useInternalOrdersList({ ...page, statusFilter: "accepted" }, options);
  return useMemo(() => [...(underWay?.orders ?? []), ...(accepted?.orders ?? [])], [underWay, accepted]);
}
