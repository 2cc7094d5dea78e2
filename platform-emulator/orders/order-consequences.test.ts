/*
 * Checks what a change to one order does to everything around it: tours, partner offers, dock
 * bookings, upload links, agreed prices and notifications. The tests act through the RPC clients
 * of signed-in people and then mostly read the result straight from the platform's store. One
 * platform serves the whole file and is not reset, so an order that one test has changed stays
 * changed for the next. Tests therefore either create their own order or search the seeded ones
 * for a fitting state.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, createClient, type Transport } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { DispatchExceptionKind, DispatchService } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { FacilityBookingStatus, FacilityService } from "#sdk/gen/facilities/v1/facilities_pb";
import {
  AssignmentKind,
  CarrierEngagementState,
  CarrierOfferAnswer,
  type Order,
  OrderPartyRole,
  OrderPartySchema,
  OrderService,
  ProofOfDeliveryCheckpointKind,
  WaypointEventKind,
} from "#sdk/gen/orders/v1/order_pb";
import { TourService, TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import { type Platform, startPlatform, transportFor } from "../index";
import { cookieOf, postAuth } from "../testing/sign-in";

const FLEET = "org-rheinland";
const { COMPLETED } = WaypointEventKind;

let platform: Platform;
/**
 * Filled in beforeAll, so a client can only be made once the tests run. The case tables below hold
 * functions for that reason, not clients or finished calls.
 */
const transports: Record<string, Transport> = {};
const orders = (person: string) => createClient(OrderService, transports[person] as Transport);

beforeAll(async () => {
  platform = await startPlatform();
  const people = ["tobias.arndt", "holger.lahn", "karsten.bergmann"];
  const signedIn = people.map(async (person) => {
    transports[person] = await transportFor(platform, `${person}@trovela.example`);
  });
  await Promise.all(signedIn);
}, 30_000);
afterAll(() => platform.stop());

/**
 * The cast hides a missing order: an unknown id gives undefined, and the test then fails where it
 * reads a field.
 */
const stored = ({ id = "" }: { id?: string }) => platform.store.orders.get(id) as Order;
/**
 * Kinds of the notices that one user got about one order, in the order of the store's list.
 * Comparing the whole array also proves that nothing else was sent.
 */
const noticesOf = (userId: string, { id }: Order) =>
  platform.store.notifications.list(userId).flatMap(({ kind, data }) => (data.orderId === id ? [kind] : []));
/**
 * Entries are memberships: their id is the memberId that assignments take, while userId is the
 * account. The two are not interchangeable.
 */
const driversOf = (fleet: string) =>
  platform.accounts.member.filter(({ organizationId, role }) => organizationId === fleet && role === "driver");

const cologne = { address: "Industriestraße 14, 50735 Köln", latitude: 50.973, longitude: 6.962 };
const bonn = { address: "Bornheimer Straße 180, 53119 Bonn", latitude: 50.738, longitude: 7.083 };

/** An order on a tour that is under way, of which nothing has happened yet. */
function waitingOnTour(): Order {
  // An order without a tour finds none here, which gives undefined and so false. An order that a
  // case has taken off its tour is thus not picked again, and each case uses up one seeded order.
  const isUnderWay = (tourId: string) => platform.store.tours.get(tourId)?.status === TourStatus.IN_PROGRESS;
  const order = platform.store.orders
    .list(FLEET)
    .find(
      ({ id, status, tourId }) =>
        status === OrderStatus.ACCEPTED &&
        isUnderWay(tourId) &&
        !platform.store.routeProgress.get(id)?.lastArrivedWaypoint,
    );
  if (!order) throw new Error("no order waits on a tour");
  return order;
}

/**
 * Counts in days of 24 hours and always answers with milliseconds: one day after
 * 2040-05-02T06:00:00Z is 2040-05-03T06:00:00.000Z.
 */
const daysAfter = (time: string, days: number) => new Date(Date.parse(time) + days * 86_400_000).toISOString();

it.each([
  {
    way: "he gives back himself",
    // The driver isn't among those signed in at the start, so he gets a transport of his own from
    // the email of his account.
    change: async ({ id, assignment }: Order) => {
      const driver = platform.accounts.user.find((user) => user.id === assignment?.driverUserId);
      const transport = await transportFor(platform, String(driver?.email));
      await createClient(OrderService, transport).driverReleaseOrder({ id });
    },
    isKnown: true,
  },
  {
    way: "goes to somebody else",
    // The order has a driver already, hence forceReassign; the new one must be somebody else, or
    // nothing would be taken off the first driver's tour.
    change: async ({ id, assignment }: Order) => {
      const other = driversOf(FLEET).find(({ userId }) => userId !== assignment?.driverUserId);
      await orders("tobias.arndt").assignInternalOrder({
        ...{ id, forceReassign: true },
        assignment: { memberId: String(other?.id) },
      });
    },
  },
  {
    way: "is taken off him",
    change: ({ id: orderId }: Order) =>
      createClient(DispatchService, transports["tobias.arndt"] as Transport).unassign({ orderId }),
  },
  { way: "is cancelled", change: ({ id }: Order) => orders("tobias.arndt").cancelOrder({ id }) },
  {
    way: "is moved to another day",
    change: ({ id, scheduledTime }: Order) =>
      orders("tobias.arndt").updateInternalOrderSchedule({ id, scheduledTime: daysAfter(scheduledTime, 1) }),
  },
])("leads a driver on without an order that $way", async ({ change, isKnown = false }) => {
  const order = waitingOnTour();
  // Changes are made on a copy, so this order keeps its old tourId, and the tour can still be
  // looked up by it after the change has cleared the stored one.
  const before = platform.store.tours.get(order.tourId);
  const others = before?.stops.filter(({ orderId }) => orderId !== order.id).map(({ stopId }) => stopId);
  await change(order);
  expect(stored(order).tourId).toBe("");
  const after = platform.store.tours.get(order.tourId);
  // The remaining stops must keep both their ids and their sequence; only those of the changed
  // order are gone.
  expect(after?.stops.map(({ stopId }) => stopId)).toEqual(others);
  // The change is released to the driver at once: a tour at revision 3 must come out with
  // releasedRevision 4. The count starts from the old revision, not from what was released before.
  expect(after?.releasedRevision).toBe((before?.revision ?? 0n) + 1n);
  // Only the driver who gave the order back himself knows of the new state already. In the other
  // cases the acknowledged revision must lag behind, so that he still has to confirm it.
  expect(after?.acknowledgedRevision === after?.releasedRevision).toBe(isKnown);
});

it.each(["is given to a driver", "is begun by its driver"])(
  "takes an order that %s off a tour that was never sent",
  async (way) => {
    // The case name doubles as clientIntentId, so the two cases send different ones.
    const dispatcher = orders("tobias.arndt");
    const { order } = await dispatcher.createInternalOrder({
      ...{ clientIntentId: way, pickup: cologne, dropoff: bonn, vehicleTypeId: "long-van" },
      pricing: { case: "noPrice", value: true },
      proofOfDeliveryPolicyOverride: { disabled: true },
    });
    const id = order?.id ?? "";
    const tours = createClient(TourService, transports["tobias.arndt"] as Transport);
    // The tour is created but never dispatched, so no driver has been told of it.
    const { tour } = await tours.createTour({ planningDate: { year: 2040, month: 5, day: 4 } });
    const plan = () => tours.addTourStops({ id: tour?.id, orderIds: [id] });
    const assign = () =>
      dispatcher.assignInternalOrder({ id, assignment: { memberId: String(driversOf(FLEET)[0]?.id) } });
    // The sequence is what sets the cases apart. Assigning an order that is already planned takes
    // it off the tour. An order that is assigned first may still be planned, and leaves the tour
    // when its driver completes the pickup at index 0.
    if (way === "is given to a driver") {
      await plan();
      await assign();
    } else {
      await assign();
      await plan();
      await dispatcher.driverRecordWaypointEvent({ orderId: id, waypoint: { index: 0 }, kind: COMPLETED });
    }
    // Both sides of the link must be cleared: the order's tourId and the tour's stops.
    expect(stored({ id }).tourId).toBe("");
    expect(platform.store.tours.get(tour?.id ?? "")?.stops).toEqual([]);
  },
);

const munich = { address: "Landsberger Straße 155, 80687 München", latitude: 48.139, longitude: 11.52 };

/** Leads an order to another town than before. */
async function leadToMunich({ id = "" }: { id?: string }): Promise<void> {
  // A route changes in two steps: the preview gives an id, and applying needs that id together
  // with the same change. The etag is read from the store just before, so the revision is for the
  // current state. Pickup and stops stay as they are; only the dropoff moves.
  const dispatcher = orders("tobias.arndt");
  const { pickup, stops, etag } = stored({ id });
  const change = { orderId: id, pickup, stops, dropoff: munich, etag };
  const { preview } = await dispatcher.previewOrderRouteRevision(change);
  await dispatcher.applyOrderRouteRevision({ ...change, previewId: preview?.previewId });
}

// Another town or another day is a new question to the partner, so his acceptance lapses and he
// gets a second offer. Another hour on the same day only informs him, and he stays bound.
it.each([
  { what: "another town", heard: "order.carrier_offered", state: CarrierEngagementState.OFFERED },
  { what: "another day", heard: "order.carrier_offered", state: CarrierEngagementState.OFFERED },
  { what: "another hour", heard: "order.rescheduled", state: CarrierEngagementState.ACCEPTED },
])("tells a partner who has accepted an order of $what", async ({ what, heard, state }) => {
  const dispatcher = orders("tobias.arndt");
  const { order } = await dispatcher.createInternalOrder({
    ...{ clientIntentId: what, pickup: cologne, dropoff: bonn, vehicleTypeId: "long-van" },
    pricing: { case: "noPrice", value: true },
    scheduledTime: "2040-05-02T06:00:00Z",
  });
  const id = order?.id;
  await dispatcher.assignInternalOrder({ id, carrierOffer: { carrierOrganizationId: "org-lahn" } });
  await orders("holger.lahn").answerCarrierOffer({ id, answer: CarrierOfferAnswer.ACCEPT });
  if (what === "another town") await leadToMunich({ id });
  else {
    // From 06:00 on 2 May, the first time is a day later at the same hour, and the second two
    // hours later on the same day.
    const scheduledTime = what === "another day" ? "2040-05-03T06:00:00Z" : "2040-05-02T08:00:00Z";
    await dispatcher.updateInternalOrderSchedule({ id, scheduledTime });
  }
  // The first notice is from the original offer, the second from the change.
  expect(noticesOf("user-holger", stored({ id }))).toEqual(["order.carrier_offered", heard]);
  expect(stored({ id }).carrierEngagement?.state).toBe(state);
});

// The partner's driver stays on the order while the question is open. Accepting leads straight
// back to DRIVER_ASSIGNED without naming him again; declining takes the assignment away.
it.each([
  { answer: CarrierOfferAnswer.ACCEPT, state: CarrierEngagementState.DRIVER_ASSIGNED, driverUserId: "user-jannis" },
  { answer: CarrierOfferAnswer.DECLINE, state: CarrierEngagementState.DECLINED, driverUserId: undefined },
])("asks a partner for another day who has named his driver: $answer", async ({ answer, state, driverUserId }) => {
  const dispatcher = orders("tobias.arndt");
  const { order } = await dispatcher.createInternalOrder({
    ...{ clientIntentId: `again-${answer}`, pickup: cologne, dropoff: bonn, vehicleTypeId: "long-van" },
    pricing: { case: "noPrice", value: true },
    scheduledTime: "2040-05-02T06:00:00Z",
    carrierOffer: { carrierOrganizationId: "org-lahn" },
  });
  const id = order?.id;
  const partner = orders("holger.lahn");
  await partner.answerCarrierOffer({ id, answer: CarrierOfferAnswer.ACCEPT });
  await partner.assignMarketplaceOrder({ id, assignment: { driverUserId: "user-jannis" } });
  await dispatcher.updateInternalOrderSchedule({ id, scheduledTime: "2040-05-03T06:00:00Z" });
  // Checked before the partner answers: the driver hears of the new day at once, not only after
  // the acceptance.
  expect(noticesOf("user-jannis", stored({ id }))).toEqual(["order.assigned", "order.rescheduled"]);
  await partner.answerCarrierOffer({ id, answer });
  const { carrierEngagement, assignment } = stored({ id });
  expect([carrierEngagement?.state, assignment?.driverUserId]).toEqual([state, driverUserId]);
});

// Goods on board can't be given back, so the order keeps its driver and its status and only leaves
// the tour.
it("leads a driver to the new address of what he has loaded, past his tour", async () => {
  const isOnTour = ({ status, tourId }: Order) => status === OrderStatus.IN_TRANSIT && tourId !== "";
  // This is the state before the change. The stored order is replaced by a copy, so the old
  // tourId, driver and status can be compared below.
  const order = platform.store.orders.list(FLEET).find(isOnTour) as Order;
  await leadToMunich(order);
  const { tourId, assignment, status } = stored(order);
  expect([tourId, assignment?.driverUserId, status]).toEqual(["", order.assignment?.driverUserId, order.status]);
  expect(platform.store.tours.get(order.tourId)?.stops.some(({ orderId }) => orderId === order.id)).toBe(false);
});

it("fetches goods when the dock is booked, and gives the dock free of a stop that is gone", async () => {
  const { order } = await orders("tobias.arndt").createInternalOrder({
    ...{ clientIntentId: "dock", pickup: cologne, dropoff: bonn, vehicleTypeId: "long-van" },
    pricing: { case: "noPrice", value: true },
  });
  // With no stops in between, the route has just two waypoints, the pickup and the delivery.
  const [pickup, delivery] = order?.routeWaypoints ?? [];
  const sites = createClient(FacilityService, transports["tobias.arndt"] as Transport);
  // Months count from 0 in Date.UTC, so 4 is May: slotOf(8) runs from 08:00 to 09:00 UTC on 2 May
  // 2040.
  const slotOf = (hour: number) => ({
    ...{ orderId: order?.id, facilityId: "facility-bergmann-1", capacityPoolId: "facility-bergmann-1-docks" },
    start: timestampFromDate(new Date(Date.UTC(2040, 4, 2, hour))),
    end: timestampFromDate(new Date(Date.UTC(2040, 4, 2, hour + 1))),
  });
  // The awaits run one after the other, so the pickup is booked before the delivery.
  const booked = [
    await sites.bookOrderStop({ ...slotOf(8), waypointId: pickup?.waypointId }),
    await sites.bookOrderStop({ ...slotOf(12), waypointId: delivery?.waypointId }),
  ];
  // The pickup's slot sets the time of the order; the later slot at 12:00 for the delivery must
  // not move it.
  expect(stored({ id: order?.id }).scheduledTime).toBe("2040-05-02T08:00:00.000Z");
  await leadToMunich({ id: order?.id });
  const states = booked.map(({ booking }) => platform.store.facilityBookings.get(booking?.id ?? "")?.status);
  // Only the dropoff has moved to another town, so its slot is given up while that of the
  // unchanged pickup stays.
  expect(states).toEqual([FacilityBookingStatus.CONFIRMED, FacilityBookingStatus.CANCELLED]);
});

it("ends the link of an outside driver whose order somebody else drives", async () => {
  const dispatcher = orders("tobias.arndt");
  const externalAssignee = { name: "Wolfgang Strehlau", email: "dispo@strehlau.example" };
  const { order } = await dispatcher.createInternalOrder({
    ...{ clientIntentId: "outside", pickup: cologne, dropoff: bonn, vehicleTypeId: "long-van" },
    pricing: { case: "noPrice", value: true },
    assignment: { kind: AssignmentKind.EXTERNAL_DRIVER, externalAssignee },
  });
  const id = order?.id;
  // An invite is tied to an email address, and its token is all that is needed to verify it.
  const link = async (recipientEmail: string) => {
    const checkpoint = ProofOfDeliveryCheckpointKind.DROPOFF;
    const { invite } = await dispatcher.createProofOfDeliveryUploadInvite({ orderId: id, checkpoint, recipientEmail });
    return { inviteToken: invite?.inviteToken };
  };
  // The first address differs from the assignee's in its capital letter, so the link has to be
  // recognised as the driver's whatever the case. The second belongs to somebody who doesn't drive
  // and must not be affected.
  const [his, recipients] = [await link("Dispo@strehlau.example"), await link("empfang@rohde.example")];
  const memberId = String(driversOf(FLEET)[0]?.id);
  await dispatcher.assignInternalOrder({ id, assignment: { memberId }, forceReassign: true });
  // The catch turns the rejection into a value to compare. If the call went through, the answer
  // would carry no such code and the check would fail.
  const refusal = await dispatcher.verifyProofOfDeliveryUploadInvite(his).catch(ConnectError.from);
  expect(refusal).toMatchObject({ code: Code.PermissionDenied });
  // Needs no expect: a refusal would reject here and fail the test.
  await dispatcher.verifyProofOfDeliveryUploadInvite(recipients);
  // Whoever gets the order back goes on with what he has.
  await dispatcher.assignInternalOrder({ id, assignment: order?.assignment, forceReassign: true });
  // The same token works again, so the link depends on who drives now and is not destroyed by the
  // reassignment.
  await dispatcher.verifyProofOfDeliveryUploadInvite(his);
});

it("keeps what a driver gets until a call names another amount, or he loses the order", async () => {
  const dispatcher = orders("tobias.arndt");
  const [one, other] = driversOf(FLEET).map(({ id }) => String(id));
  const { order } = await dispatcher.createInternalOrder({
    ...{ clientIntentId: "priced", pickup: cologne, dropoff: bonn, vehicleTypeId: "long-van" },
    pricing: { case: "noPrice", value: true },
  });
  // An amount left out and an amount of 0 are different requests: without one no agreedPrice is
  // sent at all, while 0n is sent as a price of zero.
  const centsAfter = async (memberId: string | undefined, amountCents?: bigint) => {
    const agreedPrice = amountCents === undefined ? undefined : { amountCents, currency: "EUR" };
    const request = { id: order?.id, assignment: { memberId, agreedPrice }, forceReassign: true };
    return (await dispatcher.assignInternalOrder(request)).order?.assignment?.agreedPrice?.amountCents;
  };
  // Traced for the first driver: 8000 is set, a call without an amount leaves 8000, and 0 clears
  // the price.
  expect(await centsAfter(one, 8_000n)).toBe(8_000n);
  expect(await centsAfter(one)).toBe(8_000n);
  expect(await centsAfter(one, 0n)).toBeUndefined();
  // Sets the price again, since the last check would prove nothing if it were already cleared.
  await centsAfter(one, 8_000n);
  expect(await centsAfter(other)).toBeUndefined();
});

// The second case is the dispatcher who makes the changes. He drives the order himself, and hears
// neither of the assignment nor of the new times.
it.each([
  {
    who: "another driver once",
    email: "anton.weber@trovela.example",
    heard: ["order.assigned", "order.rescheduled"],
  },
  { who: "nobody who has changed them himself", email: "tobias.arndt@trovela.example", heard: [] },
])("tells $who of new times", async ({ email, heard }) => {
  const dispatcher = orders("tobias.arndt");
  const userId = String(platform.accounts.user.find((user) => user.email === email)?.id);
  const { order } = await dispatcher.createInternalOrder({
    ...{ clientIntentId: `told-${userId}`, pickup: cologne, dropoff: bonn, vehicleTypeId: "long-van" },
    pricing: { case: "noPrice", value: true },
    assignment: { driverUserId: userId },
  });
  const [start, end] = [0, 1].map((hour) => timestampFromDate(new Date(Date.UTC(2040, 4, 2, hour))));
  // Both waypoints get a new window, which makes two calls, yet the driver may find only one
  // notice of new times.
  for (const { waypointId } of order?.routeWaypoints ?? []) {
    await dispatcher.updateWaypointTimeWindow({ orderId: order?.id, waypointId, timeWindow: { start, end } });
  }
  expect(noticesOf(userId, stored({ id: order?.id }))).toEqual(heard);
});

it("tells a fleet's direct customer what changes, and the fleet what he complains of", async () => {
  const dispatcher = orders("tobias.arndt");
  const { order } = await dispatcher.createInternalOrder({
    ...{ clientIntentId: "direct", pickup: cologne, dropoff: bonn, vehicleTypeId: "long-van" },
    pricing: { case: "agreedPriceCents", value: 20_000n },
  });
  const id = order?.id;
  const customer = { role: OrderPartyRole.CUSTOMER_ORG, organizationId: "org-bergmann" };
  // Written into the store's own object, past the RPC methods. It makes the organization a direct
  // customer in the sense of isBookedBy, and later calls have to see it.
  stored({ id }).parties.push(create(OrderPartySchema, customer));
  await leadToMunich({ id });
  await dispatcher.updateInternalOrderPrice({ id, priceCents: 30_000n });
  // The customer hears of the route and of the price, one notice for each change.
  expect(noticesOf("user-karsten", stored({ id }))).toEqual(["order.route_updated", "order.price_changed"]);
  await orders("karsten.bergmann").reportOrderIssue({ orderId: id, note: "Nobody has come" });
  // The complaint goes the other way and is looked up with a different user, on the side of the
  // fleet.
  expect(noticesOf("user-renate", stored({ id }))).toEqual(["order.issue_status_changed"]);
});

it("gives back the orders of a driver who leaves, but for the goods that he has on board", async () => {
  const ofDriver = (userId: unknown) =>
    platform.store.orders.list(FLEET).filter(({ assignment }) => assignment?.driverUserId === userId);
  const statesOf = (userId: unknown) => ofDriver(userId).map(({ status }) => status);
  const { ACCEPTED, IN_TRANSIT } = OrderStatus;
  // One driver must hold both kinds of order, because the test compares what happens to each. It
  // also means that the list of waiting orders below isn't empty, so its check can't pass on
  // nothing.
  const leaving = driversOf(FLEET).find(({ userId }) =>
    [ACCEPTED, IN_TRANSIT].every((status) => statesOf(userId).includes(status)),
  );
  // A second driver, whose tour was sent to him but not begun.
  const planned = driversOf(FLEET).find(({ userId }) =>
    platform.store.tours
      .list(FLEET)
      .some(({ status, assignedDriverUserId }) => status === TourStatus.DISPATCHED && assignedDriverUserId === userId),
  );
  // These lists and the tour are taken before the removal; afterwards the orders could no longer
  // be found by their driver.
  const waiting = ofDriver(leaving?.userId).filter(({ status }) => status === ACCEPTED);
  const loaded = ofDriver(leaving?.userId).find(({ status }) => status === IN_TRANSIT);
  const sent = platform.store.tours.list(FLEET).find((tour) => {
    return tour.status === TourStatus.DISPATCHED && tour.assignedDriverUserId === planned?.userId;
  });

  const email = "sabine.kessler@trovela.example";
  // Members are removed through the auth endpoints, not by RPC, so the owner signs in there and
  // sends the cookie along.
  const owner = { cookie: cookieOf(await postAuth(platform, "/sign-in/email", { email, password: "Trovela-2026!" })) };
  for (const member of [leaving, planned]) {
    const removal = { memberIdOrEmail: String(member?.id), organizationId: FLEET };
    const answer = await postAuth(platform, "/organization/remove-member", removal, owner);
    expect(answer.status).toBe(200);
  }

  // Orders not yet picked up lose their assignment altogether.
  expect(waiting.map((order) => stored(order).assignment)).toEqual(waiting.map(() => undefined));
  expect(loaded && stored(loaded).assignment?.driverUserId).toBe(leaving?.userId);
  const dispatch = createClient(DispatchService, transports["tobias.arndt"] as Transport);
  const { internalOrder } = await dispatch.getOrderDispatchStatus({ orderId: loaded?.id });
  // The goods are still with the driver who left, so the order keeps him and is shown to the
  // dispatcher as an exception.
  expect(internalOrder?.exception).toBe(DispatchExceptionKind.DRIVER_UNRESPONSIVE);

  const again = platform.store.tours.get(sent?.id ?? "");
  // The tour goes back to planning without a driver, but its stops and their sequence are kept and
  // its orders still point to it, so it can be given to somebody else.
  expect(again).toMatchObject({ status: TourStatus.PLANNED, assignedDriverUserId: "" });
  expect(again?.stops.map(({ stopId }) => stopId)).toEqual(sent?.stops.map(({ stopId }) => stopId));
  expect(again?.stops.every(({ orderId }) => stored({ id: orderId }).tourId === sent?.id)).toBe(true);
});
