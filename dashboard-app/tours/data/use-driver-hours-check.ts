/*
 * Asks the dispatch service whether a drafted tour keeps the hours, once the draft has stopped
 * changing. The input becomes a JSON string, which is compared by value, waits in state until it
 * has settled and is then parsed back into the request. Earlier results stay visible while a new
 * check runs, marked by checking.
 */
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { useQuery } from "@connectrpc/connect-query";
import { keepPreviousData } from "@tanstack/react-query";
import { useEffect, useMemo, useState } from "react";
import { hasFailedToLoad, dispatchTransport as transport } from "#app/runtime";
import { DispatchService } from "#sdk/gen/dispatch/v1/dispatch_pb";
import type { DriverHoursCheckState } from "../rules/driver-hours";
import type { TourDraftStop } from "../rules/tour-draft-stops";

/** People move several stops in a row; only the last arrangement is worth a question. */
const SETTLE_MS = 600;

export type DriverHoursCheckInput = {
  organizationId: string;
  tourId: string;
  stops: readonly TourDraftStop[];
  shiftStart: Date | undefined;
  vehicleId: string;
};

/** Whether a planned tour keeps the driving and working hours. */
export function useDriverHoursCheck({
  organizationId,
  tourId,
  stops,
  shiftStart,
  vehicleId,
}: DriverHoursCheckInput): DriverHoursCheckState {
  const isComplete = organizationId !== "" && shiftStart !== undefined && stops.length > 0;
  // As a string, an equal plan in new arrays does not restart the timer. The date goes in as
  // milliseconds, from which requestOf builds it again.
  const current = isComplete
    ? JSON.stringify({ organizationId, tourId, stops, shiftStart: shiftStart.getTime(), vehicleId })
    : undefined;
  const [settled, setSettled] = useState<string>();
  useEffect(() => {
    // An incomplete plan settles without the delay, so the old one is not kept as settled.
    const timer = setTimeout(() => setSettled(current), current ? SETTLE_MS : 0);
    return () => clearTimeout(timer);
  }, [current]);

  // Needs both: without current the request is withdrawn at once, and without settled the first
  // plan would be asked for before its delay has passed.
  const request = useMemo(() => (current && settled ? requestOf(settled) : undefined), [current, settled]);
  const query = useQuery(DispatchService.method.checkDriverHours, request, {
    transport,
    enabled: request !== undefined,
    retry: 1,
    placeholderData: keepPreviousData,
    meta: { silent: true },
  });
  if (!current) return { result: undefined, checking: false, failed: false };
  const failed = hasFailedToLoad(query);
  // What was found for an earlier plan says nothing of this one.
  return { result: failed ? undefined : query.data, checking: settled !== current || query.isFetching, failed };
}

function requestOf(settled: string) {
  const { organizationId, tourId, stops, shiftStart, vehicleId } = JSON.parse(settled);
  return {
    organizationId,
    tourId,
    draft: { stops, shiftStart: timestampFromDate(new Date(shiftStart)), fleetVehicleId: vehicleId },
  };
}
