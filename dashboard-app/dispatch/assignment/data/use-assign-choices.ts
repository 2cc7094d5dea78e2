/*
 * Brings together drivers, vehicles, job counts and company rules into a ranked list of candidates
 * and a function that sorts vehicles for a given driver. Ranking works on a snapshot of drivers,
 * job counts and time, taken once drivers and counts are both there. Live driver data is laid over
 * the ranked result afterwards.
 */
import { useQuery } from "@tanstack/react-query";
import { useMemo, useState } from "react";
import { useEffectiveFleetCompanyRules } from "#app/fleet/company-rules";
import { type FleetDriver, fleetDriversQueryOptions, selectFleetDrivers } from "#app/fleet/drivers";
import { useDispatchVehicles } from "#app/fleet/vehicles";
import { assignmentCountFor, platformNow } from "#app/runtime";
import { type Reading, readTogether } from "#app/runtime/reading";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { driverVehiclesFit, sortAssignVehicles } from "../rules/assign-vehicles";
import { rankAssignCandidates, withLivePresence } from "../rules/rank-assign-candidates";

type AssignChoicesInput = {
  order: Order;
  organizationId: string;
  jobCounts: Reading<ReadonlyMap<string, number>>;
};

/**
 * One shared array, because a new one on each render would make the memo for the candidates run
 * again every time.
 */
const NO_DRIVERS: FleetDriver[] = [];

/** Who could drive an order, and with what. */
export function useAssignChoices({ order, organizationId, jobCounts }: AssignChoicesInput) {
  const companyRules = useEffectiveFleetCompanyRules(organizationId);
  const { vehicles, readiness, ...vehicleList } = useDispatchVehicles(organizationId);
  const driverList = useQuery({
    ...fleetDriversQueryOptions(organizationId),
    select: selectFleetDrivers,
    meta: { silent: true },
  });
  const drivers = driverList.data ?? NO_DRIVERS;
  // Drivers report all the time; the list stays as it was when somebody began to choose from it.
  const [begun, setBegun] = useState<{
    drivers: FleetDriver[];
    jobCounts: ReadonlyMap<string, number>;
    nowMs: number;
  }>();
  // Sets state during rendering, which React answers by rendering again at once. The condition
  // must turn false afterwards, or this would loop: the snapshot is taken only with at least one
  // driver, and one that has drivers is not replaced.
  if (!begun?.drivers.length && drivers.length > 0 && jobCounts.data) {
    setBegun({ drivers, jobCounts: jobCounts.data, nowMs: platformNow() });
  }

  const wantedTypeId = order.vehicleTypeId;
  const { pickup } = order;
  // Drivers, counts and clock come from the snapshot, but vehicles, readiness, rules and pickup
  // are current, so a change to those can still reorder the list.
  const ranked = useMemo(
    () =>
      begun
        ? rankAssignCandidates(begun.drivers, {
            pickup: pickup ?? null,
            activeJobsOf: (driver) => assignmentCountFor(driver, begun.jobCounts),
            driverVehiclesFit: driverVehiclesFit(vehicles, { wantedTypeId, readiness }),
            companyRules,
            nowMs: begun.nowMs,
          })
        : [],
    [begun, pickup, vehicles, wantedTypeId, readiness, companyRules],
  );
  const candidates = useMemo(() => withLivePresence(ranked, drivers), [ranked, drivers]);
  // A vehicle may be tied to a driver by any of three ids, so all are passed. Without a driver the
  // list is empty.
  const vehiclesFor = (driver: FleetDriver | undefined) =>
    sortAssignVehicles(vehicles, {
      driverIds: driver ? [driver.userId, driver.memberId, driver.id] : [],
      wantedTypeId,
      readiness,
    });
  // Once the snapshot exists, false takes the place of the job counts, as later loading or failure
  // of them no longer affects the ranking.
  const reading = readTogether({ driverList, vehicleList, jobCounts: !begun && jobCounts });
  return { reading, drivers, candidates, vehicles, vehiclesFor };
}
