/*
 * Counts the orders without a driver, the urgent ones among them and the offers of the
 * marketplace. A count whose source has no data is left out, so that it is not mistaken for zero.
 */
import { boardOrderGroup, isDueBefore, type useBoardOrders } from "#app/dispatch/board/live";
import { useAvailableOrderCount } from "#app/marketplace/orders";
import { useOnboardingStatus } from "#app/runtime";
import { fleetModuleEnabled } from "#app/session";

/** An order without a driver is urgent so long before its pickup. */
const URGENT_MS = 2 * 3_600_000;

export type AgentWorkCounts = { unassigned?: number; urgent?: number; available?: number };

type Options = { organizationId: string; board: ReturnType<typeof useBoardOrders>; nowMs: number; enabled: boolean };

/** The work that waits, for the start of a chat. */
export function useAgentWorkCounts({ organizationId, board, nowMs, enabled }: Options) {
  const entitlements = useOnboardingStatus().data?.organizationEntitlements;
  const takesPart = fleetModuleEnabled(entitlements, "marketplace_dispatch");
  const offers = useAvailableOrderCount(enabled && takesPart ? organizationId : "");
  // Both board counts come from this list, so `urgent` never exceeds `unassigned`. At 10:00 the
  // limit for urgent orders is 12:00.
  const open = board.orders.filter((order) => boardOrderGroup(order, organizationId) === "open");
  const counts: AgentWorkCounts = {
    ...(board.data && {
      unassigned: open.length,
      urgent: open.filter((order) => isDueBefore(order, nowMs + URGENT_MS)).length,
    }),
    ...(takesPart && offers.data !== undefined && { available: offers.data }),
  };
  // The offers are waited for only where they are asked for; otherwise the board alone decides.
  return { counts, isLoading: board.isPending || (enabled && takesPart && offers.isPending) };
}
