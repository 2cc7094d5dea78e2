import { useMemo } from "react";
import { countAssignmentsByPerson } from "#app/runtime";
import { type Reading, readTogether } from "#app/runtime/reading";
import type { useBoardOrders } from "./use-board-orders";

/** How many orders each driver has already. */
export function useJobCounts(board: ReturnType<typeof useBoardOrders>): Reading<ReadonlyMap<string, number>> {
  const { orders, data, isFetching, isFetchedAfterMount } = board;
  const counts = useMemo(() => countAssignmentsByPerson(orders), [orders]);
  // Away from the board nobody follows its orders, and what it knew last is soon old.
  const isOld = isFetching && !isFetchedAfterMount;
  return { ...readTogether({ board }), data: data && !isOld ? counts : undefined };
}
