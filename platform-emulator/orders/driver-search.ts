import { create } from "@bufbuild/protobuf";
import { type Timestamp, timestampFromDate } from "@bufbuild/protobuf/wkt";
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

/** How long a fleet that has taken an order may look for its driver. */
export const ASSIGN_WITHIN_MINUTES = 60;

export const assignmentDue = (now: Date): Timestamp =>
  timestampFromDate(new Date(now.getTime() + ASSIGN_WITHIN_MINUTES * 60_000));

/** Searches for a driver from now on, or goes on with it. */
export function searchUntilPickup(draft: Order, now: Date): void {
  draft.driverSearch ??= searchSince(now);
  draft.driverSearch.dispatchExpiresAt = timestampFromDate(searchEnd(draft, now));
}
