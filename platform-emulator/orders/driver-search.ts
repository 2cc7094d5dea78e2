import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { type DriverSearch, DriverSearchSchema, type Order } from "#sdk/gen/orders/v1/order_pb";

const SEARCH_MS = 2 * 3_600_000;

/** The ids of jobs that drivers always find: instead of ending, they move to another day. */
export const STANDING_JOBS_KEY = "marketplace/standing-jobs";

/** Until when a transport is worth a search: its pickup, but at least two hours. */
export const searchEnd = ({ scheduledTime }: Order, since: Date): Date =>
  new Date(Math.max(Date.parse(scheduledTime) || 0, since.getTime() + SEARCH_MS));

export const searchSince = (begin: Date): DriverSearch =>
  create(DriverSearchSchema, {
    matchingStartedAt: timestampFromDate(begin),
    priorityFeePromptAfterMinutes: 10,
    priorityFeeFinalEscalationBeforeExpiryMinutes: 20,
  });

/** Searches for a driver from now on, or goes on with it. */
export function searchUntilPickup(draft: Order, now: Date): void {
  draft.driverSearch ??= searchSince(now);
  draft.driverSearch.dispatchExpiresAt = timestampFromDate(searchEnd(draft, now));
}
