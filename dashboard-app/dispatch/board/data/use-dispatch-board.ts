import { useMemo } from "react";
import { formatLicensePlate } from "#app/fleet/vehicle-types";
import { useAllFleetVehicles } from "#app/fleet/vehicles";
import {
  countAssignmentsByPerson,
  DISPLAY_TIME_ZONE,
  todayDateKey,
  useOnboardingStatus,
  useOrganizationMapCenter,
  zonedDayRange,
} from "#app/runtime";
import { useTours } from "#app/tours";
import { sortBoardOrders } from "../rules/board-orders";
import { stuckOrderIds, toBoardTours } from "../rules/map-tours";
import { useBoardOrders } from "./use-board-orders";
import { useLiveFleetDrivers } from "./use-live-fleet-drivers";

/** Everything that a dispatcher has to see to today, as it stands now. */
export function useDispatchBoard() {
  const organizationId = useOnboardingStatus().data?.activeOrganizationId ?? "";
  const drivers = useLiveFleetDrivers(organizationId);
  const orders = useBoardOrders(organizationId);
  const today = todayDateKey(DISPLAY_TIME_ZONE);
  const tours = useTours({ organizationId, from: today, to: today });
  const { data: mapCenter } = useOrganizationMapCenter(organizationId);
  const { vehicles } = useAllFleetVehicles(organizationId);

  const sortedOrders = useMemo(
    () => sortBoardOrders(orders.orders, organizationId, stuckOrderIds(tours.data?.tours ?? [])),
    [orders.orders, organizationId, tours.data],
  );
  const jobCounts = useMemo(() => countAssignmentsByPerson(orders.orders), [orders.orders]);
  const boardTours = useMemo(() => toBoardTours(tours.data?.tours ?? []), [tours.data]);
  const plates = useMemo(
    () =>
      new Map(
        vehicles.flatMap(({ assignedDriverId, licensePlate, licensePlateCountry }) =>
          assignedDriverId && licensePlate
            ? [[assignedDriverId, formatLicensePlate(licensePlate, licensePlateCountry)] as const]
            : [],
        ),
      ),
    [vehicles],
  );
  return {
    organizationId,
    drivers,
    orders: { ...orders, sorted: sortedOrders },
    tours: { ...tours, shown: boardTours },
    jobCounts,
    plates,
    mapCenter,
    endOfToday: zonedDayRange(today, DISPLAY_TIME_ZONE)?.end.getTime() ?? Number.POSITIVE_INFINITY,
  };
}

export type DispatchBoard = ReturnType<typeof useDispatchBoard>;
