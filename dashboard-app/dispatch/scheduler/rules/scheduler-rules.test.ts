/*
 * Pins down the scheduler's rules for lanes, time spans, moves and titles with small records on
 * one winter day in Berlin. Helpers turn clock times into instants and spans, and orders and tours
 * go through the protobuf schemas, so fields left out hold their defaults when a rule reads them.
 * The drivers, labels and helpers are shared but never changed, so the tests do not depend on
 * their sequence.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { expect, it } from "vitest";
import { AssignmentKind, CarrierEngagementState, OrderOrigin, OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import { TourSchema, TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import { packSpans, spanOverlaps } from "./lane-layout";
import { isOnSchedule } from "./scheduled-order";
import { schedulerTourSpan, stopMarkerShare } from "./scheduled-tour";
import { buildSchedulerAssignment, canUndoChange, restoredDuration, snapshotOrder } from "./scheduler-changes";
import { buildSchedulerLanes, laneAccepts } from "./scheduler-lanes";
import {
  formatSchedulerRangeTitle,
  isOutsideWindow,
  minuteAtShare,
  resizedDuration,
  schedulerDays,
  toDaySpan,
  visibleHours,
} from "./scheduler-time";

const zone = "Europe/Berlin";
const day = "2026-03-02";
/**
 * The fixed offset is Berlin's winter time; a date in summer time would come out an hour off.
 */
const at = (time: string, date = day) => new Date(`${date}T${time}:00+01:00`);
const span = (id: string, from: string, to: string) => ({ id, startMs: at(from).getTime(), endMs: at(to).getTime() });

const anna = { id: "d1", memberId: "m1", userId: "u1", name: "Anna", status: "online" };
/**
 * Without membership or name, this driver is found by his id "d2", which also becomes the label of
 * his lane.
 */
const ben = { id: "d2", memberId: "", userId: "u2", name: "", status: "offline" };
const labels = { scheduledUnassigned: "Open", unknownDriver: "Others" };
const order = (assignment?: MessageInitShape<typeof OrderSchema>["assignment"]) =>
  create(OrderSchema, { id: "o1", organizationId: "org", assignment });

// Three rows are the open one and the two drivers. "m9" matches neither driver and adds a fourth,
// but a finished tour does not count towards that.
it.each([
  { name: "everybody known", orders: [order({ memberId: "m1" }), order({ memberId: "d2" })], lanes: 3 },
  { name: "a driver who has left", orders: [order({ memberId: "m9" })], lanes: 4 },
  { name: "his tour under way", tours: [{ status: TourStatus.IN_PROGRESS, assignedMemberId: "m9" }], lanes: 4 },
  { name: "his tour done", tours: [{ status: TourStatus.COMPLETED, assignedMemberId: "m9" }], lanes: 3 },
])("makes $lanes rows for $name", ({ orders = [], tours = [], lanes }) => {
  const records = tours.map((tour) => create(TourSchema, tour));
  const built = buildSchedulerLanes([anna, ben], orders, labels, records);
  expect(built.map(({ label }) => label)).toEqual(["Open", "Anna", "d2", "Others"].slice(0, lanes));
});

// An order of "shop" needs an assignee or an accepted engagement to show up for "org". The last
// case has its driver but starts exactly at the end of the span, which is exclusive.
it.each([
  {
    name: "taken from the marketplace",
    more: { assignment: { organizationId: "org", memberId: "m1" } },
    isShown: true,
  },
  { name: "merely offered", more: { carrierEngagement: { carrierOrganizationId: "org" } }, isShown: false },
  {
    name: "accepted without a driver",
    more: { carrierEngagement: { carrierOrganizationId: "org", state: CarrierEngagementState.ACCEPTED } },
    isShown: true,
  },
  { name: "of the fleet itself", more: { organizationId: "org" }, isShown: true },
  {
    name: "left to the marketplace",
    more: { organizationId: "org", origin: OrderOrigin.MARKETPLACE, assignment: { organizationId: "other" } },
    isShown: false,
  },
  {
    name: "of the next day",
    more: {
      scheduledTime: at("00:00", "2026-03-03").toISOString(),
      assignment: { organizationId: "org", memberId: "m1" },
    },
    isShown: false,
  },
])("knows whether an order $name is on the schedule: $isShown", ({ more, isShown }) => {
  // The case is spread last so that it can replace the owner and the start.
  const scheduled = create(OrderSchema, { organizationId: "shop", scheduledTime: at("09:00").toISOString(), ...more });
  const wholeDay = { startMs: at("00:00").getTime(), endMs: at("00:00", "2026-03-03").getTime() };
  expect(isOnSchedule(scheduled, "org", wholeDay)).toBe(isShown);
});

it("takes an order where a move can bring it", () => {
  const rules = { driver: (id: string) => (id === "d2" ? "no licence" : undefined) };
  const lanes = buildSchedulerLanes([anna, ben], [order({ memberId: "m9" })], labels, [], rules);
  // An order without a driver may stay open or go to Anna; "d2" is blocked by the rule, and the
  // row of strangers takes nothing.
  expect(lanes.map((lane) => laneAccepts(lane, order()))).toEqual([true, true, false, false]);
  // Once it has a driver, the open row refuses it, since a move cannot take the driver away.
  expect(lanes.map((lane) => laneAccepts(lane, order({ memberId: "m1" })))).toEqual([false, true, false, false]);
});

// In the resizing below, the old end is 898. Ends at 892 and 904 lie within 7.5 minutes of it and
// keep 298, while 906 snaps to 300. An end at 601 is raised to one step, and 2000 is cut at 1200,
// which leaves 600.
it("lays out a day", () => {
  const spans = [span("a", "10:00", "12:00"), span("b", "11:00", "11:05"), span("c", "11:10", "13:00")];
  const { rowOf, rowCount } = packSpans(spans);
  // The five minutes of the second one are drawn as fifteen.
  expect([...rowOf.values(), rowCount]).toEqual([0, 1, 2, 3]);
  // Overlaps go by real times, not drawn ones: the second span ends at 11:05, before the third
  // starts at 11:10, so these two do not clash although they need separate rows.
  expect([...spanOverlaps(spans)]).toEqual([
    ["a", ["b", "c"]],
    ["b", ["a"]],
    ["c", ["a"]],
  ]);
  expect(toDaySpan(span("b", "11:00", "11:05"), day, zone)).toEqual({ id: "b", start: 660, end: 675 });
  expect(visibleHours([])).toEqual({ startHour: 6, endHour: 20, hourCount: 14 });
  // A start two hours before midnight is cut to hour 0, and minute 1300 rounds up to hour 22.
  expect(visibleHours([{ id: "night", start: -120, end: 1300 }])).toEqual({ startHour: 0, endHour: 22, hourCount: 22 });
  const hours = visibleHours([]);
  // The far right gives 1185 rather than 1200, so that a block of one step still fits before the
  // last hour ends.
  expect([0, 0.5, 1].map((share) => minuteAtShare(share, hours))).toEqual([360, 780, 1185]);
  // Pulled away and back, an order that takes 298 minutes takes as long as before.
  expect([601, 667, 892, 904, 906, 2000].map((end) => resizedDuration(600, end, 1200, 298))).toEqual([
    15, 60, 298, 298, 300, 600,
  ]);
});

// The arrivals are out of sequence on purpose: the span runs from the earliest to half an hour
// past the latest. With neither shift nor stops, a tour gets one hour from 08:00.
it.each([
  { name: "shift", tour: { shiftWindow: { start: at("07:00"), end: at("15:00") } }, from: "07:00", to: "15:00" },
  { name: "stops", tour: { arrivals: ["12:00", "10:00"] }, from: "10:00", to: "12:30" },
  { name: "nothing", tour: {}, from: "08:00", to: "09:00" },
])("places a tour by its $name", ({ tour, from, to }) => {
  const { shiftWindow, arrivals = [] } = tour as { shiftWindow?: { start: Date; end: Date }; arrivals?: string[] };
  const record = create(TourSchema, {
    id: "t1",
    shiftWindow: shiftWindow && {
      start: timestampFromDate(shiftWindow.start),
      end: timestampFromDate(shiftWindow.end),
    },
    stops: arrivals.map((time) => ({ stopId: time, plannedArrival: timestampFromDate(at(time)) })),
  });
  // No orders are needed, because each stop brings its own planned arrival.
  const placed = schedulerTourSpan(record, new Map(), day, zone);
  expect(placed).toEqual(span("t1", from, to));
  // The start would lie at 0 per cent and is held at 4. Without a time, the first of three stops
  // falls at 1/4 of the width.
  expect(stopMarkerShare(new Date(placed.startMs), placed, 0, 2)).toBe(4);
  expect(stopMarkerShare(undefined, placed, 0, 3)).toBe(25);
});

it("keeps vehicle and place with the driver, and knows what it can take back", () => {
  // The assignment names Anna by her user id in the member field, which still counts as the same
  // driver.
  const before = order({ kind: AssignmentKind.FLEET_MEMBER, memberId: "u1", fleetVehicleId: "v1", routeSequence: 3 });
  expect(buildSchedulerAssignment(before, anna, "ws")).toMatchObject({ fleetVehicleId: "v1", routeSequence: 3 });
  const other = { memberId: "d2", driverUserId: "u2", fleetVehicleId: "", routeSequence: 0, organizationId: "org" };
  expect(buildSchedulerAssignment(before, ben, "ws")).toMatchObject(other);
  // A move can only state a fleet member, so an external driver could not be put back by one.
  const external = snapshotOrder(order({ kind: AssignmentKind.EXTERNAL_DRIVER }));
  expect([external, snapshotOrder(order()), snapshotOrder(before)].map((held) => canUndoChange(held, before))).toEqual([
    false,
    true,
    true,
  ]);
  expect(canUndoChange(snapshotOrder(before), undefined)).toBe(false);
  expect(snapshotOrder(before).assignment?.agreedPrice).toMatchObject({ amountCents: 0n, currency: "EUR" });
  // The snapshot has no duration: if there is still none, 0 stays, but 90 goes back to the usual
  // 60.
  expect(
    [0, 90].map((estimatedDurationMin) => restoredDuration(snapshotOrder(order()), { estimatedDurationMin })),
  ).toEqual([0, 60]);
});

it("names days and weeks", () => {
  // The anchor is a Sunday, the last day of its week, so the week starts six days earlier and in
  // the old year.
  const week = schedulerDays("week", "2027-01-03");
  expect([week[0], week[6]]).toEqual(["2026-12-28", "2027-01-03"]);
  // The year is named only when it differs from today's.
  expect(formatSchedulerRangeTitle("day", [day], "de", "2026-05-01")).toBe("Montag, 2. März");
  expect(formatSchedulerRangeTitle("day", [day], "de", "2027-05-01")).toBe("Montag, 2. März 2026");
  const window = { start: at("10:00"), end: at("11:00") };
  // Both edges of the window count as inside.
  expect(["09:59", "10:00", "11:01"].map((time) => isOutsideWindow(at(time), window))).toEqual([true, false, true]);
});
