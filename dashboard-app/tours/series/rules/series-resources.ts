/*
 * Carries driver, vehicle and shift between a tour series and the form that edits them. Reading
 * turns minutes of the day into clock texts, and writing parses those texts back into a new
 * template.
 */
import { create } from "@bufbuild/protobuf";
import { findDriverByMemberId, type TourResources } from "#app/tours";
import { type Series, type SeriesTemplate, SeriesTemplateSchema } from "#sdk/gen/orders/v1/series_pb";
import { formatClockTime, parseClockTime } from "./clock-time";

/**
 * Minutes of the day: 480 is shown as 08:00 and 1020 as 17:00.
 */
const USUAL_START = 480;
const USUAL_END = 1020;

/** Driver, vehicle and shift of a series of tours, as forms hold them. */
export function tourResourcesFromSeries({ template }: Series): TourResources {
  const tour = template?.kind.case === "tour" ? template.kind.value : undefined;
  // Defaults apply only to undefined, so a stored start of 0 stays midnight. An end not after the
  // start falls on the next day, as with 1320 to 360, 22:00 to 06:00.
  const { shiftStartMinute: start = USUAL_START, shiftEndMinute: end = USUAL_END } = tour ?? {};
  return {
    memberId: tour?.memberId ?? "",
    vehicleId: tour?.fleetVehicleId ?? "",
    startTime: formatClockTime(start),
    endTime: formatClockTime(end),
    endsNextDay: end <= start,
  };
}

type Driver = { id: string; memberId: string; userId: string };

export function tourTemplateFromResources(resources: TourResources, drivers: readonly Driver[]): SeriesTemplate {
  const driver = findDriverByMemberId(drivers, resources.memberId);
  // Without a user account nobody could receive the tours.
  const hasAccount = Boolean(driver?.userId);
  // A time that cannot be parsed is stored as 0, which is midnight.
  const value = {
    shiftStartMinute: parseClockTime(resources.startTime) ?? 0,
    shiftEndMinute: parseClockTime(resources.endTime) ?? 0,
    fleetVehicleId: resources.vehicleId,
    memberId: hasAccount ? resources.memberId : "",
    driverUserId: driver?.userId ?? "",
  };
  return create(SeriesTemplateSchema, { kind: { case: "tour", value } });
}
