import { useMemo } from "react";
import { useLiveFleetDrivers } from "#app/dispatch/board/components";
import { useEffectiveFleetCompanyRules } from "#app/fleet/company-rules";
import { useFleetInternalOrderInvalidations } from "#app/fleet/drivers";
import { addDaysToDateKey, countAssignmentsByPerson, useOnboardingStatus, zonedDayRange } from "#app/runtime";
import { tourOrderIds, useInternalOrdersList, useTours } from "#app/tours";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { type Tour, TourStatus } from "#sdk/gen/orders/v1/tour_pb";

const PAGE_SIZE = 100;
const NO_ORDERS: Order[] = [];
const NO_TOURS: Tour[] = [];

/** The fleet's drivers with everything that is planned on some days. */
export function useSchedulerData(days: readonly string[], timeZone: string) {
  const organizationId = useOnboardingStatus().data?.activeOrganizationId ?? "";
  const from = days[0] ?? "";
  const to = days.at(-1) ?? from;
  const drivers = useLiveFleetDrivers(organizationId);
  const companyRules = useEffectiveFleetCompanyRules(organizationId);
  useFleetInternalOrderInvalidations(organizationId);
  const orders = useInternalOrdersList(
    {
      // What begins in the evening before may go on into the first day.
      scheduledFrom: zonedDayRange(addDaysToDateKey(from, -1), timeZone)?.start.toISOString(),
      scheduledTo: zonedDayRange(to, timeZone)?.end.toISOString(),
      pageSize: PAGE_SIZE,
      allPages: true,
    },
    { keepPreviousData: true },
  );
  const tours = useTours({ organizationId, from: addDaysToDateKey(from, -1), to }, { keepPreviousData: true });

  const allOrders = orders.data?.orders ?? NO_ORDERS;
  const allTours = tours.data?.tours ?? NO_TOURS;
  const shown = useMemo(() => {
    const openTours = allTours.filter(({ status }) => status !== TourStatus.CANCELLED);
    return {
      orders: allOrders
        .filter(({ status, scheduledTime }) => status !== OrderStatus.CANCELLED && scheduledTime !== "")
        .sort((a, b) => Date.parse(a.scheduledTime) - Date.parse(b.scheduledTime)),
      tours: openTours,
      ordersById: new Map(allOrders.map((order) => [order.id, order])),
      /** They are shown with their tour. */
      reservedOrderIds: new Set(openTours.flatMap(tourOrderIds)),
      jobCounts: countAssignmentsByPerson(allOrders),
    };
  }, [allOrders, allTours]);

  return { organizationId, drivers, companyRules, orderQuery: orders, tourQuery: tours, ...shown };
}
