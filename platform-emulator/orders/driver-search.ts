import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { DriverSearchSchema, type Order } from "#sdk/gen/orders/v1/order_pb";

const SEARCH_MS = 2 * 3_600_000;

/** The ids of jobs that drivers always find: instead of ending, they move to another day. */
export const STANDING_JOBS_KEY = "marketplace/standing-jobs";

/** Searches for a driver until the pickup, but for at least two hours. */
export function searchUntilPickup(draft: Order, now: Date): void {
  draft.driverSearch ??= create(DriverSearchSchema, {
    matchingStartedAt: timestampFromDate(now),
    priorityFeePromptAfterMinutes: 10,
    priorityFeeFinalEscalationBeforeExpiryMinutes: 20,
  });
  const endMs = Math.max(Date.parse(draft.scheduledTime) || 0, now.getTime() + SEARCH_MS);
  draft.driverSearch.dispatchExpiresAt = timestampFromDate(new Date(endMs));
}
