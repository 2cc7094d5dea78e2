import { useMemo } from "react";
import { countAssignmentsByPerson } from "#app/runtime";
import { useBoardOrders } from "./use-board-orders";

/** How many orders each driver has already, where the board itself is not shown. Nobody has any until all have been read. */
export function useJobCounts(organizationId: string) {
  const { orders, isFetching } = useBoardOrders(organizationId);
  return useMemo(() => countAssignmentsByPerson(isFetching ? [] : orders), [orders, isFetching]);
}
