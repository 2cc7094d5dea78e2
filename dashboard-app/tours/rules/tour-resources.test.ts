/*
 * Checks that a tour's shift survives the way into form fields and back, and which incomplete or
 * reversed shifts are reported. The times are fixed to one zone, so the results do not depend on
 * the machine.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { expect, it } from "vitest";
import { TourSchema } from "#sdk/gen/orders/v1/tour_pb";
import {
  findDriverByMemberId,
  tourResourcesFromTour,
  tourResourcesGap,
  tourResourcesShiftWindow,
} from "./tour-resources";

const zone = "Europe/Berlin";
const planningDate = { year: 2026, month: 3, day: 2 };
/**
 * The end falls on the day after the planning date, which is what sets endsNextDay.
 */
const night = {
  start: timestampFromDate(new Date("2026-03-02T18:00:00+01:00")),
  end: timestampFromDate(new Date("2026-03-03T02:00:00+01:00")),
};

// A tour without a shift window takes the default times of an empty form.
it.each<[string, MessageInitShape<typeof TourSchema>, object]>([
  ["without a shift", { planningDate }, { startTime: "08:00", endTime: "17:00", endsNextDay: false }],
  ["at night", { planningDate, shiftWindow: night }, { startTime: "18:00", endTime: "02:00", endsNextDay: true }],
])("reads a tour %s", (_, tour, resources) => {
  const read = tourResourcesFromTour(create(TourSchema, tour), zone);
  expect(read).toMatchObject(resources);
  // Building the window from the form and reading it again must give the same fields, next day
  // included.
  const window = tourResourcesShiftWindow("2026-03-02", read, zone);
  expect(
    window && tourResourcesFromTour(create(TourSchema, { planningDate, shiftWindow: toWindow(window) }), zone),
  ).toEqual(read);
});

/**
 * It stands below its first use, which works because test bodies run after the module has loaded.
 */
const toWindow = ({ start, end }: { start: Date; end: Date }) => ({
  start: timestampFromDate(start),
  end: timestampFromDate(end),
});

// From 20:00 to 20:00 is refused as well, since a shift must have some length. 04:00 is fine once
// it means the next day, and an empty time gives no window at all.
it.each([
  ["04:00", false, "times"],
  ["20:00", false, "times"],
  ["04:00", true, undefined],
  ["", false, "shift"],
])("says what is wrong with a shift from 20:00 to %j (next day: %s): %s", (endTime, endsNextDay, gap) => {
  const shift = tourResourcesShiftWindow("2026-03-02", { startTime: "20:00", endTime, endsNextDay }, zone);
  expect(tourResourcesGap({ userId: "u1" }, shift)).toBe(gap);
});

it("finds drivers that have no member id of their own", () => {
  const drivers = [
    { id: "d1", memberId: "m1" },
    { id: "d2", memberId: "" },
  ];
  // "d2" is found by its id because it has no member id. "d1" is not, as its member id "m1" takes
  // precedence, and an empty id matches nobody, not even d2.
  expect(["m1", "d2", "d1", ""].map((id) => findDriverByMemberId(drivers, id)?.id)).toEqual([
    "d1",
    "d2",
    undefined,
    undefined,
  ]);
});
