/*
 * Plays tours from end to end against a running platform, through the same calls that dispatchers
 * and drivers make, and looks into its store for what the answers don't show. One platform, with
 * one clock and one store, serves all tests, so tours, orders and expired papers of one test are
 * still there for the next, and the clock only moves forward. Each change of a tour gives it a new
 * etag, which is why the tests hand the latest answer on to the next call.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, createClient, type Transport } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { DispatchService, TourOptimizationState } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import {
  OrderExecutionOutcome,
  OrderOrigin,
  OrderService,
  OrderTrackingStage,
  WaypointEventKind,
} from "#sdk/gen/orders/v1/order_pb";
import { StopAttemptResolution, StopFailureReason } from "#sdk/gen/orders/v1/stop_attempt_pb";
import { type Tour, TourService, TourStatus, TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";
import { FleetVehicleDocumentSchema } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { type Platform, startPlatform, transportFor } from "../index";

let platform: Platform;
let dispatcher: Transport;
let driver: Transport;

// Starting the platform and signing in twice gets thirty seconds, more than the default that
// vitest gives a hook.
beforeAll(async () => {
  platform = await startPlatform();
  dispatcher = await transportFor(platform, "tobias.arndt@trovela.example");
  driver = await transportFor(platform, "anton.weber@trovela.example");
}, 30_000);
afterAll(() => platform.stop());

/**
 * The three lie on a straight line at even steps: 50.9 and 6.9, then 50.8 and 7.0, then 50.7 and
 * 7.1. From the first to the last is therefore twice as far as to the middle one, and the tests
 * can count ways in steps.
 */
const places = ["Köln", "Bonn", "Aachen"].map((town, index) => ({
  address: `Lindenallee ${index + 1}, ${town}`,
  latitude: 50.9 - index / 10,
  longitude: 6.9 + index / 10,
}));

/**
 * Creates an order between two of the places and returns its id. The intent id is made of the
 * arguments, and each call in these tests uses a different combination, so none passes for a
 * repetition of another. Proof of delivery is switched off because the tests complete stops with
 * an event alone.
 */
async function orderBetween(from: number, to: number, scheduledTime = ""): Promise<string> {
  const { order } = await createClient(OrderService, dispatcher).createInternalOrder({
    clientIntentId: `tour-test-${from}-${to}-${scheduledTime}`,
    pickup: places[from],
    dropoff: places[to],
    scheduledTime,
    vehicleTypeId: "long-van",
    pricing: { case: "noPrice", value: true },
    waypointDetails: [{ waypointIndex: 0, contact: { name: "Jutta Moll" } }],
    proofOfDeliveryPolicyOverride: { disabled: true },
  });
  return order?.id ?? "";
}

/**
 * Turns a call that should fail into its code and reason. If the call succeeds after all, its
 * answer is wrapped as an error too, with the code for unknown errors and no reason, so the
 * comparison with the expected refusal fails instead of passing unnoticed.
 */
async function refusalOf(call: Promise<unknown>) {
  const error = ConnectError.from(await call.catch((reason) => reason));
  return { code: error.code, reason: error.findDetails(ErrorInfoSchema)[0]?.reason };
}

/**
 * Hours count from midnight UTC on 2 May 2040, as months start at 0 here. They may run past 23: 30
 * is six in the morning on 3 May.
 */
const day = (hour: number) => timestampFromDate(new Date(Date.UTC(2040, 4, 2, hour)));

it("takes a tour from the draft to its driver, and a stop that was not possible back to the sender", async () => {
  const tours = createClient(TourService, dispatcher);
  const userId = String(platform.accounts.user.find(({ email }) => email === "anton.weber@trovela.example")?.id);
  const anton = platform.accounts.member.find((member) => member.userId === userId);
  const vehicle = platform.store.fleetVehicles.list("org-rheinland").find(({ assignedDriverId }) => assignedDriverId);
  const stopsOf = ({ stops }: Tour) => stops.map(({ stopId }) => stopId);
  // Unwraps the tour of an answer, so that each step can replace the variable and with it the
  // etag.
  const step = async (answer: Promise<{ tour?: Tour }>) => (await answer).tour as Tour;

  let tour = await step(
    tours.createTour({ planningDate: { year: 2040, month: 5, day: 2 }, timeZone: "Europe/Berlin", requestId: "t1" }),
  );
  const orderIds = [await orderBetween(0, 1), await orderBetween(2, 0)];
  // Kept from before the stops are added, to show below that a change based on an old state is
  // refused.
  const outdated = tour.etag;
  tour = await step(tours.addTourStops({ id: tour.id, etag: tour.etag, orderIds }));
  expect(await refusalOf(tours.addTourStops({ id: tour.id, etag: outdated, orderIds }))).toMatchObject({
    code: Code.Aborted,
  });
  // Pickup and delivery of the first order, then those of the second.
  const [a = "", b = "", c = "", d = ""] = stopsOf(tour);
  // Puts the delivery b before its own pickup a.
  const early = tours.reorderTourStops({ id: tour.id, etag: tour.etag, stopIds: [b, a, c, d] });
  expect(await refusalOf(early)).toMatchObject({ code: Code.InvalidArgument });
  // Allowed, but longer than needed. In steps between the places this goes 2, 0, 1, 0, which makes
  // four; delivering d where a is picked up goes 2, 0, 0, 1 and needs three. That leaves the
  // optimizer something to find.
  tour = await step(tours.reorderTourStops({ id: tour.id, etag: tour.etag, stopIds: [c, a, b, d] }));

  const plan = {
    assignedMemberId: String(anton?.id),
    assignedDriverUserId: userId,
    assignedFleetVehicleId: vehicle?.id,
    shiftWindow: { start: day(6), end: day(14) },
  };
  tour = await step(tours.planTour({ ...plan, id: tour.id, etag: tour.etag }));
  const other = await step(tours.createTour({ planningDate: { year: 2040, month: 5, day: 2 }, requestId: "t2" }));
  // Same driver and same shift, but without the vehicle, so that the refusal can only be about the
  // driver.
  const twice = tours.planTour({ ...plan, assignedFleetVehicleId: "", id: other.id, etag: other.etag });
  expect(await refusalOf(twice)).toMatchObject({ reason: "TOUR_DRIVER_UNAVAILABLE" });

  tour = await step(tours.setTourStatus({ id: tour.id, etag: tour.etag, status: TourStatus.DISPATCHED }));
  const { revision } = tour;
  tour = await step(
    createClient(TourService, driver).driverAcknowledgeTour({ id: tour.id, etag: tour.etag, revision }),
  );
  // The driver acknowledged the tour, not the orders; their assignments are signed along with it.
  expect(platform.store.orders.get(orderIds[0] ?? "")?.assignment).toMatchObject({
    driverUserId: userId,
    acknowledgedBy: userId,
  });

  const dispatch = createClient(DispatchService, dispatcher);
  const { run } = await dispatch.startTourOptimization({ tourId: tour.id });
  // Well past the 1,200 milliseconds a run takes, so a single poll brings the result instead of a
  // run that is still being solved.
  platform.clock.advance(5_000);
  const { run: solved } = await dispatch.getTourOptimization({ runId: run?.id });
  expect(solved?.state).toBe(TourOptimizationState.PREVIEW_READY);
  expect(solved?.proposedMetrics?.durationSeconds).toBeLessThan(Number(solved?.currentMetrics?.durationSeconds));
  tour = await step(tours.applyTourRevision({ id: tour.id, etag: tour.etag, previewId: solved?.previewId }));
  // The driver already has this tour, so applying the preview releases a new revision that he
  // hasn't acknowledged yet.
  expect(tour.releasedRevision).toBeGreaterThan(tour.acknowledgedRevision);

  const drive = createClient(OrderService, driver);
  const orderId = tour.stops[0]?.orderId ?? "";
  // Read before anything is returned, because the return changes the order's dropoff to this
  // address.
  const sender = platform.store.orders.get(orderId)?.pickup?.address;
  const arrival = { orderId, waypoint: { index: 0 }, kind: WaypointEventKind.ARRIVED };
  // The stop itself would be the right one; only the new revision stands in the way.
  expect(await refusalOf(drive.driverRecordWaypointEvent(arrival))).toMatchObject({
    reason: "TOUR_ACKNOWLEDGEMENT_REQUIRED",
  });
  const takeover = { id: tour.id, etag: tour.etag, revision: tour.releasedRevision };
  tour = await step(createClient(TourService, driver).driverAcknowledgeTour(takeover));
  // The pickup of the other order, which is on the tour but not next.
  const later = tour.stops.find((stop) => stop.orderId !== orderId)?.orderId;
  expect(await refusalOf(drive.driverRecordWaypointEvent({ ...arrival, orderId: later }))).toMatchObject({
    reason: "TOUR_STOP_OUT_OF_SEQUENCE",
  });
  // Completing the pickup puts the goods on board, and that decides which resolutions are open for
  // the failed delivery below.
  for (const kind of [WaypointEventKind.ARRIVED, WaypointEventKind.COMPLETED]) {
    await drive.driverRecordWaypointEvent({ ...arrival, kind });
  }
  const report = { orderId, waypoint: { index: 1 }, reason: StopFailureReason.CARGO_DAMAGED };
  tour = await step(createClient(TourService, driver).driverReportStopNotPossible(report));
  const failed = tour.stops.find(({ status }) => status === TourStopStatus.FAILED);
  const decision = { id: tour.id, etag: tour.etag, stopId: failed?.stopId, attemptId: failed?.latestAttempt?.id };
  const { RETURN_TO_SENDER, REMOVED_FROM_TOUR } = StopAttemptResolution;
  // The goods are in the vehicle, so the order can't simply vanish from the tour; they have to go
  // somewhere.
  expect(await refusalOf(tours.resolveFailedStop({ ...decision, resolution: REMOVED_FROM_TOUR }))).toMatchObject({
    reason: "STOP_RESOLUTION_NOT_ALLOWED",
  });
  tour = await step(tours.resolveFailedStop({ ...decision, resolution: RETURN_TO_SENDER }));
  // The four stops from before and one more for the way back to the sender.
  expect(tour.stops).toHaveLength(5);
  const order = platform.store.orders.get(orderId);
  expect(order).toMatchObject({ dropoff: { address: sender }, trackingStage: OrderTrackingStage.EN_ROUTE });
  expect(tour.stops.at(-1)?.stopId).toBe(order?.returnWaypointIds[0]);
  // The contact given for the pickup also stands at the return stop, waypoint 2, while the
  // delivery at waypoint 1 never had one.
  expect(order?.waypointDetails.map(({ waypointIndex, contact }) => [waypointIndex, contact?.name])).toEqual([
    [0, "Jutta Moll"],
    [2, "Jutta Moll"],
  ]);

  const notices = platform.store.notifications.list(userId);
  // Leaves out notices about other tours and orders that this driver has as well.
  const heard = notices.filter(({ data }) => data.tourId === tour.id || orderIds.includes(data.orderId ?? ""));
  // One notice for sending the tour and one for changing it; the driver's own report and
  // acknowledgements bring him none.
  expect(heard.map(({ kind }) => kind)).toEqual(["tour.released", "tour.revised"]);

  // The return stop changed the tour once more, so it has to be taken over before driving on.
  const handover = { id: tour.id, etag: tour.etag, revision: tour.releasedRevision };
  tour = await step(createClient(TourService, driver).driverAcknowledgeTour(handover));
  // Goes through the stops in the order of the tour, as any other would be refused. They are
  // completed without a separate arrival; followOnTour then sets the arrival time itself.
  for (const { orderId: id, waypoint } of tour.stops.filter(({ status }) => status === TourStopStatus.PLANNED)) {
    await drive.driverRecordWaypointEvent({ orderId: id, waypoint, kind: WaypointEventKind.COMPLETED });
  }
  // Which of the two orders came back depends on the stop that the optimizer put first, so the
  // outcomes are compared sorted.
  const outcomes = orderIds.map((id) => platform.store.orders.get(id)?.executionOutcome);
  expect(outcomes.sort()).toEqual([OrderExecutionOutcome.UNSPECIFIED, OrderExecutionOutcome.RETURNED]);
});

it("looks for a shorter way only as the pickup times allow", async () => {
  const tours = createClient(TourService, dispatcher);
  const dispatch = createClient(DispatchService, dispatcher);
  // By distance alone this order would start: its pickup is at place 0, and the way 0, 1, 2, 2
  // passes the other pickup without a detour. Only the times, 12:15 against 7:30, speak for going
  // to place 1 first.
  const afternoon = await orderBetween(0, 2, "2040-05-03T12:15:00Z");
  const morning = await orderBetween(1, 2, "2040-05-03T07:30:00Z");
  const { tour } = await tours.createTour({ planningDate: { year: 2040, month: 5, day: 3 }, requestId: "t7" });
  const orderIds = [afternoon, morning];
  await tours.addTourStops({ id: tour?.id, etag: tour?.etag, orderIds });
  const { run } = await dispatch.startTourOptimization({ tourId: tour?.id });
  platform.clock.advance(5_000);
  const { run: solved } = await dispatch.getTourOptimization({ runId: run?.id });
  const stops = solved?.proposedStops.map(({ orderId, waypoint }) => [orderIds.indexOf(orderId), waypoint?.index]);
  // Index 1 is the morning order, and waypoint 0 is its pickup.
  expect(stops?.[0]).toEqual([1, 0]);
});

it("hands goods that are on board to another driver, who goes on with the next stop", async () => {
  const orders = createClient(OrderService, dispatcher);
  // Looks for an order that is already on the road with the fleet's own driver and on a tour, so
  // the goods are in a vehicle when the driver changes.
  const order = platform.store.orders.list("org-rheinland").find(({ status, tourId, origin }) => {
    return status === OrderStatus.IN_TRANSIT && tourId && origin === OrderOrigin.FLEET_INTERNAL;
  });
  const id = order?.id ?? "";
  const other = platform.accounts.member.find(({ organizationId, role, userId }) => {
    return organizationId === "org-rheinland" && role === "driver" && userId !== order?.assignment?.driverUserId;
  });
  // Noted before the change, to compare with afterwards: the new driver must not start again at
  // the pickup.
  const { nextWaypoint } = platform.store.routeProgress.get(id) ?? {};
  await orders.assignInternalOrder({ id, assignment: { memberId: String(other?.id) }, forceReassign: true });
  expect(platform.store.orders.get(id)).toMatchObject({
    status: OrderStatus.IN_TRANSIT,
    tourId: "",
    assignment: { driverUserId: other?.userId },
  });
  expect(platform.store.routeProgress.get(id)?.nextWaypoint).toEqual(nextWaypoint);
  // Expecting false also shows that the old tour is still there, since a missing one would give
  // undefined.
  expect(platform.store.tours.get(order?.tourId ?? "")?.stops.some(({ orderId }) => orderId === id)).toBe(false);
});

it("leads past the goods that weren't ready, and unloads them after the pickup is tried again", async () => {
  const anton = createClient(TourService, driver);
  const [{ id, etag, releasedRevision: revision } = {}] = (await anton.listTours({})).tours;
  // Without this the arrival below could be refused because the tour has changed, and not for
  // anything this test is about.
  const { tour: held } = await anton.driverAcknowledgeTour({ id, etag, revision });
  const next = held?.stops.find(({ stopId }) => stopId === held.nextStopId);
  const orderId = next?.orderId ?? "";
  const arrival = { orderId, waypoint: next?.waypoint, kind: WaypointEventKind.ARRIVED };
  await createClient(OrderService, driver).driverRecordWaypointEvent(arrival);
  const report = { orderId, waypoint: next?.waypoint, reason: StopFailureReason.CARGO_NOT_READY };
  const { tour } = await anton.driverReportStopNotPossible(report);
  // The failed pickup waits for a decision, and so does the delivery that depends on it, so the
  // next stop belongs to another order.
  expect(tour?.stops.find(({ stopId }) => stopId === tour.nextStopId)?.orderId).not.toBe(orderId);
  const { snapshot } = await createClient(OrderService, dispatcher).getOrderTrackingSnapshot({ orderId });
  // Nobody knows when these goods will move, so the order names no stop to expect the driver at.
  expect(snapshot?.etaWaypoint).toBeUndefined();
  // The goods were never loaded, so arriving at their delivery is refused as well.
  const delivery = { orderId, waypoint: { index: 1 }, kind: WaypointEventKind.ARRIVED };
  expect((await refusalOf(createClient(OrderService, driver).driverRecordWaypointEvent(delivery))).code).toBe(
    Code.FailedPrecondition,
  );

  const attemptId = tour?.stops.find(({ stopId }) => stopId === next?.stopId)?.latestAttempt?.id;
  const { tour: changed } = await createClient(TourService, dispatcher).resolveFailedStop({
    ...{ id: tour?.id, etag: tour?.etag, stopId: next?.stopId, attemptId },
    resolution: StopAttemptResolution.RETRY_ON_TOUR,
  });
  const last = changed?.stops.slice(-2).map((stop) => [stop.orderId, stop.waypoint?.index]);
  // The delivery moves to the end together with the pickup; left at its old place, it would come
  // before its goods are loaded.
  expect(last).toEqual([
    [orderId, 0],
    [orderId, 1],
  ]);
  expect(platform.store.orders.get(orderId)?.trackingStage).toBe(OrderTrackingStage.DRIVER_EN_ROUTE_TO_PICKUP);
});

it("sends out no truck whose inspection has run out, and leaves all orders of its tour as they are", async () => {
  const tours = createClient(TourService, dispatcher);
  const isDriver = ({ organizationId, role }: { organizationId?: unknown; role?: unknown }) =>
    organizationId === "org-rheinland" && role === "driver";
  const member = platform.accounts.member.filter(isDriver).at(-1);
  // The vehicle that belongs to this driver, as its papers are what runs out below.
  const vehicle = platform.store.fleetVehicles
    .list("org-rheinland")
    .find(({ assignedDriverId }) => assignedDriverId === member?.userId);
  const orderIds = [await orderBetween(1, 2), await orderBetween(2, 1)];
  const { tour: draft } = await tours.createTour({ planningDate: { year: 2040, month: 5, day: 3 }, requestId: "t3" });
  const id = draft?.id;
  const { tour: filled } = await tours.addTourStops({ id, etag: draft?.etag, orderIds });
  const plan = {
    assignedMemberId: String(member?.id),
    assignedDriverUserId: String(member?.userId),
    assignedFleetVehicleId: vehicle?.id,
    shiftWindow: { start: day(30), end: day(38) },
  };
  // Planning succeeds because the inspection is not yet on file as expired; only sending the tour
  // meets it.
  const { tour: planned } = await tours.planTour({ ...plan, id, etag: filled?.etag });

  const assignment = { memberId: String(member?.id), fleetVehicleId: vehicle?.id };
  // Given to the vehicle while its papers are still in order, for the last step of this test.
  const known = await orderBetween(0, 1, "2040-05-04T08:00:00Z");
  await createClient(OrderService, dispatcher).assignInternalOrder({ id: known, assignment });
  // The start of 1970, long past by the platform's clock.
  const expired = { fleetVehicleId: vehicle?.id, expiresAt: timestampFromDate(new Date(0)) };
  const inspection = create(FleetVehicleDocumentSchema, { id: "inspection", ...expired });
  platform.store.vehicleDocuments.put(inspection.id, inspection, vehicle?.id);
  const sent = tours.setTourStatus({ id, etag: planned?.etag, status: TourStatus.DISPATCHED });
  expect(await refusalOf(sent)).toMatchObject({ reason: "TOUR_VEHICLE_UNAVAILABLE" });
  const assignments = orderIds.map((orderId) => platform.store.orders.get(orderId)?.assignment);
  // Both orders are checked, as a refusal halfway through could have left the first one assigned.
  expect(assignments).toEqual([undefined, undefined]);
  const { order } = await createClient(OrderService, dispatcher).getOrder({ id: await orderBetween(0, 2) });
  // A single order without a tour is held to the same rule.
  const alone = createClient(OrderService, dispatcher).assignInternalOrder({ id: order?.id, assignment });
  expect((await refusalOf(alone)).code).toBe(Code.FailedPrecondition);
  // What it is to drive already can still be moved.
  const later = { id: known, scheduledTime: "2040-05-05T08:00:00Z", assignment };
  // Has no expectation of its own: if the call were refused, the rejected promise would fail the
  // test.
  await createClient(OrderService, dispatcher).updateInternalOrderScheduleAssignment(later);
});

it("takes an order that a partner is to drive off its tour, and onto none", async () => {
  const tours = createClient(TourService, dispatcher);
  const orderId = await orderBetween(1, 0);
  const { tour } = await tours.createTour({ planningDate: { year: 2040, month: 5, day: 4 }, requestId: "t4" });
  const id = tour?.id;
  await tours.addTourStops({ id, etag: tour?.etag, orderIds: [orderId] });
  const carrierOffer = { carrierOrganizationId: "org-lahn" };
  await createClient(OrderService, dispatcher).assignInternalOrder({ id: orderId, carrierOffer });
  // Read anew, since taking the order off gave the tour another etag. With the old one the call
  // below would be refused as outdated, and not because of the partner.
  const { tour: left } = await tours.getTour({ id });
  expect(left?.stops).toEqual([]);
  const again = tours.addTourStops({ id, etag: left?.etag, orderIds: [orderId] });
  expect((await refusalOf(again)).code).toBe(Code.FailedPrecondition);
});
