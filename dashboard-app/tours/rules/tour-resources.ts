import { timestampDate } from "@bufbuild/protobuf/wkt";
import {
  addDaysToDateKey,
  formatZonedDateKey,
  formatZonedTime,
  fromProtoDate,
  todayDateKey,
  zonedDateAndTimeToUtc,
} from "#app/runtime";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";

/** Who drives a tour, with what, and when; as forms hold it. */
export type TourResources = {
  memberId: string;
  vehicleId: string;
  /** "08:00" */
  startTime: string;
  endTime: string;
  endsNextDay: boolean;
};

/** The fields that say when a shift ends. */
export const SHIFT_END = ["endTime", "endsNextDay"] as const;

export const emptyTourResources: TourResources = {
  memberId: "",
  vehicleId: "",
  startTime: "08:00",
  endTime: "17:00",
  endsNextDay: false,
};

export const tourPlanningDateKey = ({ planningDate }: Pick<Tour, "planningDate">, timeZone: string): string =>
  fromProtoDate(planningDate) || todayDateKey(timeZone);

export function tourResourcesFromTour(tour: Tour, timeZone: string): TourResources {
  const start = tour.shiftWindow?.start && timestampDate(tour.shiftWindow.start);
  const end = tour.shiftWindow?.end && timestampDate(tour.shiftWindow.end);
  return {
    memberId: tour.assignedMemberId,
    vehicleId: tour.assignedFleetVehicleId,
    startTime: start ? formatZonedTime(start, timeZone) : emptyTourResources.startTime,
    endTime: end ? formatZonedTime(end, timeZone) : emptyTourResources.endTime,
    endsNextDay: end !== undefined && formatZonedDateKey(end, timeZone) > tourPlanningDateKey(tour, timeZone),
  };
}

/** From when to when the tour is driven; nothing while a time is not complete. */
export function tourResourcesShiftWindow(
  dateKey: string,
  { startTime, endTime, endsNextDay }: Pick<TourResources, "startTime" | "endTime" | "endsNextDay">,
  timeZone: string,
): { start: Date; end: Date } | null {
  const start = zonedDateAndTimeToUtc(dateKey, startTime, timeZone);
  const end = zonedDateAndTimeToUtc(endsNextDay ? addDaysToDateKey(dateKey, 1) : dateKey, endTime, timeZone);
  return start && end && { start, end };
}

/** What a driver, a vehicle and a shift lack to be saved together. */
export function tourResourcesGap(
  driver: { userId: string } | null,
  shift: ReturnType<typeof tourResourcesShiftWindow>,
): "driver" | "shift" | "times" | undefined {
  if (!driver?.userId) return "driver";
  if (!shift) return "shift";
  return shift.end > shift.start ? undefined : "times";
}

export const sameTourResources = (a: TourResources, b: TourResources): boolean =>
  (Object.keys(a) as (keyof TourResources)[]).every((name) => a[name] === b[name]);

type Driver = { id: string; memberId: string };

/** Some drivers have no member id of their own. */
export const memberIdOf = ({ memberId, id }: Driver): string => memberId || id;

export const findDriverByMemberId = <Found extends Driver>(drivers: readonly Found[], memberId: string): Found | null =>
  (memberId && drivers.find((driver) => memberIdOf(driver) === memberId)) || null;
