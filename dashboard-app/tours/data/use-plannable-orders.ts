/*
 * Lists one day's orders in the given time zone, keeps those eligible for the tour and sorts them
 * by scheduled time. The rest of the query result passes through to the caller.
 */
import { useMemo } from "react";
import { useSession, zonedDayRange } from "#app/runtime";
import { eligibleTourOrders } from "../rules/eligible-tour-orders";
import { useInternalOrdersList } from "./use-internal-orders-list";

/** The orders of a day that still need a tour, with those of the tour that is being planned. */
export function usePlannableOrders(dateKey: string, timeZone: string, { enabled = true, tourId = "" } = {}) {
  const organizationId = useSession().data?.session.activeOrganizationId ?? "";
  const day = zonedDayRange(dateKey, timeZone);
  const filter = {
    scheduledFrom: day?.start.toISOString(),
    scheduledTo: day?.end.toISOString(),
    activeOnly: true,
    allPages: true,
  };
  // A date key that yields no day range leaves the query without a filter, just as `enabled:
  // false` does.
  const query = useInternalOrdersList(enabled && day ? filter : undefined, { keepPreviousData: true });
  const orders = useMemo(
    () =>
      eligibleTourOrders(query.data?.orders ?? [], organizationId, tourId).sort((a, b) =>
        a.scheduledTime.localeCompare(b.scheduledTime),
      ),
    [query.data, organizationId, tourId],
  );
  // `orders` stands last so that it wins over a field of that name in the query result.
  return { ...query, orders };
}
