/*
 * Checks the driver rules as plain functions, without rendering or network. Two builders carry
 * most cases: one makes a snapshot of an accepted order with a pickup w0 and a dropoff w1, the
 * other a tour of two stops on which that order owns the dropoff. Each case overrides just the
 * fields it is about, so a changed default in a builder shifts the meaning of many cases at once.
 * Times derive from one fixed instant or from plain numbers, which keeps the results independent
 * of the real clock.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  CashCollectionOutcome,
  type Order,
  OrderLoadingTimeSchema,
  OrderOrigin,
  OrderRouteProgressSchema,
  OrderRouteRevisionSchema,
  OrderSchema,
  ProofOfDeliveryCheckpointStatus,
  ProofOfDeliveryRecordSchema,
  WaypointKind,
} from "#sdk/gen/orders/v1/order_pb";
import { TourSchema, TourStatus, TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";
import {
  type DriverExecutionSnapshot,
  driverNextAction,
  isArrivalChecked,
  stopRequirements,
  stopsBeforeRouteChange,
} from "./driver-execution";
import { driverTourStatus, driverTourStop } from "./driver-tour-status";
import { buildDriverProofContext } from "./proof-context";
import { evaluateStopClock, freeWaitingSeconds } from "./stop-clock";

const now = new Date("2026-05-04T09:00:00Z");
const { PICKUP, DROPOFF } = WaypointKind;
/**
 * The position in the list gives both index and id, so pickup is index 0 with w0 and dropoff index
 * 1 with w1. The checkpoints below are numbered in the same way and have to stay in step.
 */
const routeWaypoints = [PICKUP, DROPOFF].map((kind, index) => ({ kind, index, waypointId: `w${index}` }));
const [pickup, dropoff] = routeWaypoints;

/**
 * Fields in the order argument replace the defaults whole and are not merged: passing an empty
 * assignment removes acknowledgedAt, which is how a case gets an order not yet taken over.
 */
function snapshotOf(
  order: Exclude<MessageInitShape<typeof OrderSchema>, Order> = {},
  progress: MessageInitShape<typeof OrderRouteProgressSchema> = { nextWaypoint: pickup },
  routeAcknowledgmentRequired = false,
): DriverExecutionSnapshot {
  // The pickup's proof is complete and the dropoff's is missing, so the two stops differ in what
  // they still require.
  const { MISSING, COMPLETE } = ProofOfDeliveryCheckpointStatus;
  return {
    order: create(OrderSchema, {
      id: "order-a1b2c3",
      status: OrderStatus.ACCEPTED,
      routeWaypoints,
      assignment: { acknowledgedAt: timestampFromDate(now) },
      ...order,
    }),
    progress: create(OrderRouteProgressSchema, progress),
    proof: create(ProofOfDeliveryRecordSchema, {
      policy: { dropoffMinPhotoCount: 1 },
      checkpoints: [COMPLETE, MISSING].map((status, waypointIndex) => ({
        status,
        waypointIndex,
        waypointId: `w${waypointIndex}`,
      })),
    }),
    routeAcknowledgmentRequired,
  };
}

// No tour is passed in these cases, so the first five take their action from route progress. The
// changed route has an acknowledged assignment, yet the pending acknowledgment still brings the
// driver back to that step.
it.each([
  ["an order that is new to him", snapshotOf({ assignment: {} }), "acknowledge"],
  ["a changed route", snapshotOf({}, { nextWaypoint: pickup }, true), "acknowledge"],
  ["the way to a stop", snapshotOf(), "arrived"],
  ["a stop where he is", snapshotOf({}, { nextWaypoint: dropoff, lastArrivedWaypoint: dropoff }), "complete"],
  ["the last stop behind him", snapshotOf({}, {}), undefined],
  ["a delivered order of a tour", snapshotOf({ status: OrderStatus.COMPLETED, tourId: "t" }), undefined],
])("offers a driver the next step for %s", (_name, snapshot, action) => {
  expect(driverNextAction(snapshot, undefined).action).toBe(action);
});

it.each([
  ["a platform order", OrderOrigin.MARKETPLACE, undefined, true],
  ["a fleet's own order", OrderOrigin.FLEET_INTERNAL, undefined, false],
  ["a fleet that wants it", OrderOrigin.FLEET_INTERNAL, false, true],
])("checks the place of an arrival for %s", (_name, origin, arrivalLocationCheckDisabled, isChecked) => {
  const { order, proof } = snapshotOf({ origin });
  // The rule compares with false strictly. For a fleet's own order an undefined setting therefore
  // leaves the check off, while an explicit false turns it on.
  const policy = { ...proof.policy, arrivalLocationCheckDisabled } as typeof proof.policy;
  expect(isArrivalChecked({ order, proof: { ...proof, policy } })).toBe(isChecked);
});

// Neither "planned" nor "decision_needed" leads to a status of its own, so both end at the
// fallback "awaiting_dispatch".
it.each([
  ["planned", "awaiting_dispatch"],
  ["sent_unacknowledged", "takeover_open"],
  ["change_unacknowledged", "change_open"],
  ["acknowledged", "assigned"],
  ["decision_needed", "awaiting_dispatch"],
] as const)("tells a driver that a %s tour is %s", (kind, status) => {
  expect(driverTourStatus({ kind, count: 1 } as Parameters<typeof driverTourStatus>[0])).toBe(status);
});

const { PLANNED, ARRIVED, FAILED } = TourStopStatus;
/**
 * The first status belongs to stop s1 of the order under test, the second to s2 of another order.
 * The next stop is s1 while it is planned or arrived, otherwise s2. Extra fields are spread last
 * and can override that, as the case with another stop first does.
 */
const tourOf = (own: TourStopStatus, other: TourStopStatus, more: MessageInitShape<typeof TourSchema> = {}) =>
  create(TourSchema, {
    id: "t",
    status: TourStatus.IN_PROGRESS,
    nextStopId: own === PLANNED || own === ARRIVED ? "s1" : "s2",
    stops: [
      { stopId: "s1", orderId: "order-a1b2c3", waypoint: dropoff, sequence: 1, status: own, latestAttempt: {} },
      { stopId: "s2", orderId: "other", waypoint: pickup, sequence: 2, status: other },
    ],
    ...more,
  });

// The expected steps are matched in part: fields left out of a row, such as the stop of a "turn",
// are not checked. The key "t:2" joins the tour id and the released revision, so a further release
// gives a new key.
it.each([
  ["not read yet", undefined, { kind: "loading" }, undefined],
  ["with this stop next", tourOf(PLANNED, PLANNED), { kind: "work", arrived: false }, "arrived"],
  ["with its driver at the stop", tourOf(ARRIVED, PLANNED), { kind: "work", arrived: true }, "complete"],
  ["that waits for its dispatcher", tourOf(FAILED, PLANNED), { kind: "waiting" }, undefined],
  ["on which another stop comes first", tourOf(PLANNED, PLANNED, { nextStopId: "s2" }), { kind: "turn" }, undefined],
  [
    "that is new",
    tourOf(PLANNED, PLANNED, { releasedRevision: 2n }),
    { kind: "takeover", changed: false, key: "t:2" },
    undefined,
  ],
  [
    "that has changed",
    tourOf(PLANNED, PLANNED, { releasedRevision: 3n, acknowledgedRevision: 2n }),
    { kind: "takeover", changed: true },
    undefined,
  ],
  ["that is over", tourOf(PLANNED, PLANNED, { status: TourStatus.COMPLETED }), { kind: "ended" }, undefined],
])("follows a tour %s", (_name, tour, tourStep, action) => {
  // The snapshot's progress names the pickup as next, but the tour branch ignores it and takes
  // stop and action from the tour.
  const next = driverNextAction(snapshotOf({ tourId: "t" }), tour);
  expect(next.tourStep).toMatchObject(tourStep);
  expect(next.action).toBe(action);
});

it("knows the route that the driver took over last", () => {
  const driverAcknowledgedAt = timestampFromDate(now);
  const revisions = [
    { revision: 4, totalWaypoints: 2, driverAckRequired: true },
    { revision: 3, totalWaypoints: 5, driverAckRequired: true },
    { revision: 2, totalWaypoints: 4, driverAckRequired: true, driverAcknowledgedAt },
    { revision: 1, totalWaypoints: 3 },
  ].map((fields) => create(OrderRouteRevisionSchema, fields));
  // Revisions 4 and 3 still await the driver, so 2 and 1 remain as known. The higher of them is 2,
  // and its four stops are the answer; the 4 is not a revision number.
  expect(stopsBeforeRouteChange(revisions)).toBe(4);
});

it("keeps a stop open until proof and cash are there", () => {
  const cashAt = (outcome: CashCollectionOutcome) =>
    snapshotOf({ cashCollection: { required: true, waypoint: dropoff, outcome } });
  const { UNSPECIFIED, NOT_COLLECTED } = CashCollectionOutcome;
  const target = { kind: DROPOFF, index: 1, waypointId: "w1" };
  // The dropoff's proof is missing in both cases, so podRequired stays true. Reporting the cash as
  // not collected settles the cash part too.
  expect(stopRequirements(cashAt(UNSPECIFIED), target)).toEqual({ cashRequired: true, podRequired: true });
  expect(stopRequirements(cashAt(NOT_COLLECTED), target)).toEqual({ cashRequired: false, podRequired: true });
  expect(stopRequirements(snapshotOf(), { kind: PICKUP, index: 0, waypointId: "w0" }).podRequired).toBe(false);
});

it("describes a driver's stop the way a link does", () => {
  // Both lines carry the mark "A", which counts as one label. The first quantity is text with a
  // decimal comma and has to become 2_500n, the second already comes in thousandths.
  const lines = [
    { lineId: "l1", quantity: "2,5", marksOrBarcode: "A" },
    { lineId: "l2", quantityMilli: 3_000n, marksOrBarcode: "A" },
  ];
  const snapshot = snapshotOf({ shipmentDetails: { lines }, pickup: {}, dropoff: { address: "Eigelstein 92" } });
  const target = { kind: DROPOFF, index: 1, waypointId: "w1" };
  // The order has no internal reference, so the last six characters of its id are used in
  // capitals. The expiry lies exactly seven days after the fixed instant.
  expect(buildDriverProofContext(snapshot, target, "dropoff", [], now)).toMatchObject({
    expiresAt: "2026-05-11T09:00:00.000Z",
    orderContext: {
      orderReference: "A1B2C3",
      targetWaypoint: { kind: "dropoff", address: "Eigelstein 92" },
      shipment: { packageLabelCount: 1, lines: [{ orderedQuantityMilli: 2_500n }, { lineNumber: 2 }] },
    },
  });
});

// With 600 seconds included, 100 seconds leave 500, exactly 600 already count as used up with 0,
// and 700 give an excess of 100. Before the window opens nothing is consumed: 30 of 120 seconds
// leave 90 to wait.
it.each([
  [
    "before the window opens",
    { startsInSeconds: 120n, includedRemainingSeconds: 600n },
    30,
    { phase: "early", seconds: 90, remainingSeconds: 600 },
  ],
  ["while time is left", { includedRemainingSeconds: 600n }, 100, { phase: "running", seconds: 500 }],
  ["when it has just run out", { includedRemainingSeconds: 600n }, 600, { phase: "usedUp", seconds: 0 }],
  ["when it is exceeded", { includedRemainingSeconds: 600n }, 700, { phase: "usedUp", seconds: 100 }],
  ["when the stop is over", { stopped: true }, 0, undefined],
])("reads the clock %s", (_name, stopClock, seconds, reading) => {
  const state = create(OrderLoadingTimeSchema, { stopClock });
  // Both readings are offset by 5_000 to show that the difference between them counts, not their
  // absolute value.
  const read = evaluateStopClock(state, 5_000, 5_000 + seconds * 1000);
  if (reading) expect(read).toMatchObject(reading);
  else expect(read).toBeUndefined();
});

it("leads a driver past a stop about which his dispatcher decides", () => {
  // A failed stop of his own does not hold the driver up: s2 comes next. When both have failed,
  // the answer is still a stop, s1, and not undefined.
  expect(driverTourStop(tourOf(FAILED, PLANNED))?.stopId).toBe("s2");
  expect(driverTourStop(tourOf(FAILED, FAILED, { nextStopId: "" }))?.stopId).toBe("s1");
});

it("counts waiting before loading", () => {
  const stopClock = { freeMinutes: 10, waitingElapsedSeconds: 300n, includedRemainingSeconds: 900n };
  const state = create(OrderLoadingTimeSchema, { bookedMinutes: 20, elapsedSeconds: 60n, stopClock });
  // After 400 seconds, 300 fill up the free waiting of 600, and the other 100 join the 60 already
  // spent on loading, which makes 160 of 1200.
  expect(evaluateStopClock(state, 0, 400_000)).toMatchObject({
    label: "waitingAndLoading",
    waiting: { usedSeconds: 600, totalSeconds: 600 },
    loading: { usedSeconds: 160, totalSeconds: 1200 },
  });
  // Read at the moment of receipt, 300 of the 600 free seconds are used, so 300 remain.
  expect(freeWaitingSeconds(state)).toBe(300);
});
