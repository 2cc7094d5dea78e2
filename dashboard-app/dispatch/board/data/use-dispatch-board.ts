/*
 * Gathers the live readings of one organization and derives from them what the board draws. Tours
 * are narrowed first to those still watched today; these yield both the stuck order ids and the
 * tours on the map, and the stuck ids in turn influence how the orders are sorted. A change in the
 * tours can therefore also reorder the orders. Each derived value is memoized, so it keeps its
 * identity until its own sources change.
 */
import { useMemo } from "react";
import { formatLicensePlate } from "#app/fleet/vehicle-types";
import { useAllFleetVehicles } from "#app/fleet/vehicles";
import {
  addDaysToDateKey,
  DISPLAY_TIME_ZONE,
  useOnboardingStatus,
  useOrganizationMapCenter,
  useToday,
  zonedDayRange,
} from "#app/runtime";
import { useTours } from "#app/tours";
import { sortBoardOrders } from "../rules/board-orders";
import { isWatched, stuckOrderIds, toBoardTours } from "../rules/map-tours";
import { useBoardOrders } from "./use-board-orders";
import { useJobCounts } from "./use-job-counts";
import { useLiveFleetDrivers } from "./use-live-fleet-drivers";

/** So long a tour may be on the road, or its driver wait for a decision. */
const MAX_TOUR_DAYS = 7;

/** Everything that a dispatcher has to see to today, as it stands now. */
export function useDispatchBoard() {
  // Hooks cannot be skipped, so the readings below are called even before an organization is
  // known.
  const organizationId = useOnboardingStatus().data?.activeOrganizationId ?? "";
  const drivers = useLiveFleetDrivers(organizationId);
  const orders = useBoardOrders(organizationId);
  const today = useToday(DISPLAY_TIME_ZONE);
  // With 10 May as today, the reading begins at 3 May, so tours that started on earlier days are
  // still found.
  const from = addDaysToDateKey(today, -MAX_TOUR_DAYS);
  // At midnight, what is known stays until the new day has been read.
  const tours = useTours({ organizationId, from, to: today }, { keepPreviousData: true });
  const { data: mapCenter } = useOrganizationMapCenter(organizationId);
  const { vehicles } = useAllFleetVehicles(organizationId);

  // Depends on `today` as well, because the same tours are judged anew when the day changes.
  const watched = useMemo(
    () => (tours.data?.tours ?? []).filter((tour) => isWatched(tour, today)),
    [tours.data, today],
  );
  const stuckIds = useMemo(() => stuckOrderIds(watched), [watched]);
  const sortedOrders = useMemo(
    () => sortBoardOrders(orders.orders, organizationId, stuckIds),
    [orders.orders, organizationId, stuckIds],
  );
  const jobCounts = useJobCounts(orders);
  const boardTours = useMemo(() => toBoardTours(watched), [watched]);
  // Vehicles without a driver or a plate are left out. If two vehicles name the same driver, the
  // later one in the list wins.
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
  // `orders.orders` keeps its original order beside `sorted`. Without a day range, `endOfToday` is
  // infinite, so any finite time counts as before it.
  return {
    organizationId,
    drivers,
    orders: { ...orders, sorted: sortedOrders, stuckIds },
    tours: { ...tours, shown: boardTours },
    jobCounts,
    plates,
    mapCenter,
    endOfToday: zonedDayRange(today, DISPLAY_TIME_ZONE)?.end.getTime() ?? Number.POSITIVE_INFINITY,
  };
}

/**
 * Inferred from the hook, so a field added there reaches the components without a second
 * declaration.
 */
export type DispatchBoard = ReturnType<typeof useDispatchBoard>;
