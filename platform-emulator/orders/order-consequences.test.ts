import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, createClient, type Transport } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import { OrderStatus, PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import { DispatchExceptionKind, DispatchService } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { FacilityBookingStatus, FacilityService } from "#sdk/gen/facilities/v1/facilities_pb";
import {
  AssignmentKind,
  CancellationFeeSettlementStatus,
  CarrierEngagementState,
  CarrierOfferAnswer,
  type Order,
  OrderService,
  OrderTrackingStage,
  ProofOfDeliveryCheckpointKind,
  WaypointEventKind,
} from "#sdk/gen/orders/v1/order_pb";
import { TourService, TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import { PaymentService } from "#sdk/gen/payments/v1/checkout_pb";
import { EarningsEntryType } from "#sdk/gen/payments/v1/payments_common_pb";
import { LedgerOperation, WalletService } from "#sdk/gen/payments/v1/wallet_pb";
import { type Platform, startPlatform, transportFor } from "../index";
import { ledgerOf } from "../payments/ledger";
import { cookieOf, postAuth } from "../testing/sign-in";

const FLEET = "org-rheinland";
const MINUTE_MS = 60_000;
const { ARRIVED, COMPLETED } = WaypointEventKind;

let platform: Platform;
const transports: Record<string, Transport> = {};
const orders = (person: string) => createClient(OrderService, transports[person] as Transport);

beforeAll(async () => {
  platform = await startPlatform();
  const people = ["tobias.arndt", "karsten.bergmann", "jana.hoffmann", "emre.yildiz", "holger.lahn"];
  const signedIn = people.map(async (person) => {
    transports[person] = await transportFor(platform, `${person}@trovela.example`);
  });
  await Promise.all(signedIn);
}, 30_000);
afterAll(() => platform.stop());

const stored = ({ id = "" }: { id?: string }) => platform.store.orders.get(id) as Order;
const noticesOf = (userId: string, { id }: Order) =>
  platform.store.notifications.list(userId).flatMap(({ kind, data }) => (data.orderId === id ? [kind] : []));
const driversOf = (fleet: string) =>
  platform.accounts.member.filter(({ organizationId, role }) => organizationId === fleet && role === "driver");

const cologne = { address: "Industriestraße 14, 50735 Köln", latitude: 50.973, longitude: 6.962 };
const bonn = { address: "Bornheimer Straße 180, 53119 Bonn", latitude: 50.738, longitude: 7.083 };

/** An order of a customer for soon, which is paid and open to carriers. */
async function marketplaceOrder(
  person: string,
  paymentMethod = "stripe",
  postDeliveryChargesConsent = false,
): Promise<Order> {
  const route = { pickup: cologne, dropoff: bonn, vehicleTypeId: "small-van" };
  const { quoteId } = await orders(person).estimateOrderPrice(route);
  const scheduledTime = platform.clock.now().toISOString();
  const wanted = { ...route, quoteId, paymentMethod, scheduledTime, clientIntentId: crypto.randomUUID() };
  const { order } = await orders(person).createOrder(wanted);
  if (paymentMethod === "stripe") await fetch(await paymentPage(person, order?.id, postDeliveryChargesConsent), pay);
  return stored({ id: order?.id });
}

const pay = { method: "POST", body: new URLSearchParams({ action: "pay" }) };

async function paymentPage(
  person: string,
  orderId: string | undefined,
  postDeliveryChargesConsent = false,
): Promise<string> {
  const payments = createClient(PaymentService, transports[person] as Transport);
  const request = { orderId, acceptsHostedCheckout: true, postDeliveryChargesConsent };
  return (await payments.createPaymentIntent(request)).checkoutUrl;
}

/** An order on a tour that is under way, of which nothing has happened yet. */
function waitingOnTour(): Order {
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

it.each([
  {
    way: "he gives back himself",
    change: async ({ id, assignment }: Order) => {
      const driver = platform.accounts.user.find((user) => user.id === assignment?.driverUserId);
      const transport = await transportFor(platform, String(driver?.email));
      await createClient(OrderService, transport).driverReleaseOrder({ id });
    },
    isKnown: true,
  },
  {
    way: "goes to somebody else",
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
])("leads a driver on without an order that $way", async ({ change, isKnown = false }) => {
  const order = waitingOnTour();
  const before = platform.store.tours.get(order.tourId);
  const others = before?.stops.filter(({ orderId }) => orderId !== order.id).map(({ stopId }) => stopId);
  await change(order);
  expect(stored(order).tourId).toBe("");
  const after = platform.store.tours.get(order.tourId);
  expect(after?.stops.map(({ stopId }) => stopId)).toEqual(others);
  expect(after?.releasedRevision).toBe((before?.revision ?? 0n) + 1n);
  expect(after?.acknowledgedRevision === after?.releasedRevision).toBe(isKnown);
});

it.each(["is given to a driver", "is begun by its driver"])(
  "takes an order that %s off a tour that was never sent",
  async (way) => {
    const dispatcher = orders("tobias.arndt");
    const { order } = await dispatcher.createInternalOrder({
      ...{ clientIntentId: way, pickup: cologne, dropoff: bonn, vehicleTypeId: "long-van" },
      pricing: { case: "noPrice", value: true },
      proofOfDeliveryPolicyOverride: { disabled: true },
    });
    const id = order?.id ?? "";
    const tours = createClient(TourService, transports["tobias.arndt"] as Transport);
    const { tour } = await tours.createTour({ planningDate: { year: 2040, month: 5, day: 4 } });
    const plan = () => tours.addTourStops({ id: tour?.id, orderIds: [id] });
    const assign = () =>
      dispatcher.assignInternalOrder({ id, assignment: { memberId: String(driversOf(FLEET)[0]?.id) } });
    if (way === "is given to a driver") {
      await plan();
      await assign();
    } else {
      await assign();
      await plan();
      await dispatcher.driverRecordWaypointEvent({ orderId: id, waypoint: { index: 0 }, kind: COMPLETED });
    }
    expect(stored({ id }).tourId).toBe("");
    expect(platform.store.tours.get(tour?.id ?? "")?.stops).toEqual([]);
  },
);

const munich = { address: "Landsberger Straße 155, 80687 München", latitude: 48.139, longitude: 11.52 };

/** Leads an order to another town than before. */
async function leadToMunich({ id = "" }: { id?: string }): Promise<void> {
  const dispatcher = orders("tobias.arndt");
  const { pickup, stops, etag } = stored({ id });
  const change = { orderId: id, pickup, stops, dropoff: munich, etag };
  const { preview } = await dispatcher.previewOrderRouteRevision(change);
  await dispatcher.applyOrderRouteRevision({ ...change, previewId: preview?.previewId });
}

it.each([
  { what: "another town", heard: "order.carrier_offered", state: CarrierEngagementState.OFFERED },
  { what: "another hour", heard: "order.route_updated", state: CarrierEngagementState.ACCEPTED },
])("tells a partner who has accepted an order of $what", async ({ what, heard, state }) => {
  const dispatcher = orders("tobias.arndt");
  const { order } = await dispatcher.createInternalOrder({
    ...{ clientIntentId: what, pickup: cologne, dropoff: bonn, vehicleTypeId: "long-van" },
    pricing: { case: "noPrice", value: true },
  });
  const id = order?.id;
  await dispatcher.assignInternalOrder({ id, carrierOffer: { carrierOrganizationId: "org-lahn" } });
  await orders("holger.lahn").answerCarrierOffer({ id, answer: CarrierOfferAnswer.ACCEPT });
  if (what === "another town") await leadToMunich({ id });
  else await dispatcher.updateInternalOrderSchedule({ id, scheduledTime: "2040-05-02T08:00:00Z" });
  expect(noticesOf("user-holger", stored({ id }))).toEqual(["order.carrier_offered", heard]);
  expect(stored({ id }).carrierEngagement?.state).toBe(state);
});

it("leads a driver to the new address of what he has loaded, past his tour", async () => {
  const isOnTour = ({ status, tourId }: Order) => status === OrderStatus.IN_TRANSIT && tourId !== "";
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
  const [pickup, delivery] = order?.routeWaypoints ?? [];
  const sites = createClient(FacilityService, transports["tobias.arndt"] as Transport);
  const slotOf = (hour: number) => ({
    ...{ orderId: order?.id, facilityId: "facility-bergmann-1", capacityPoolId: "facility-bergmann-1-docks" },
    start: timestampFromDate(new Date(Date.UTC(2040, 4, 2, hour))),
    end: timestampFromDate(new Date(Date.UTC(2040, 4, 2, hour + 1))),
  });
  const booked = [
    await sites.bookOrderStop({ ...slotOf(8), waypointId: pickup?.waypointId }),
    await sites.bookOrderStop({ ...slotOf(12), waypointId: delivery?.waypointId }),
  ];
  expect(stored({ id: order?.id }).scheduledTime).toBe("2040-05-02T08:00:00.000Z");
  await leadToMunich({ id: order?.id });
  const states = booked.map(({ booking }) => platform.store.facilityBookings.get(booking?.id ?? "")?.status);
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
  const link = async (recipientEmail: string) => {
    const checkpoint = ProofOfDeliveryCheckpointKind.DROPOFF;
    const { invite } = await dispatcher.createProofOfDeliveryUploadInvite({ orderId: id, checkpoint, recipientEmail });
    return { inviteToken: invite?.inviteToken };
  };
  const [his, recipients] = [await link("Dispo@strehlau.example"), await link("empfang@rohde.example")];
  const memberId = String(driversOf(FLEET)[0]?.id);
  await dispatcher.assignInternalOrder({ id, assignment: { memberId }, forceReassign: true });
  const refusal = await dispatcher.verifyProofOfDeliveryUploadInvite(his).catch(ConnectError.from);
  expect(refusal).toMatchObject({ code: Code.PermissionDenied });
  await dispatcher.verifyProofOfDeliveryUploadInvite(recipients);
  // Whoever gets the order back goes on with what he has.
  await dispatcher.assignInternalOrder({ id, assignment: order?.assignment, forceReassign: true });
  await dispatcher.verifyProofOfDeliveryUploadInvite(his);
});

it("keeps what a driver gets until a call names another amount, or he loses the order", async () => {
  const dispatcher = orders("tobias.arndt");
  const [one, other] = driversOf(FLEET).map(({ id }) => String(id));
  const { order } = await dispatcher.createInternalOrder({
    ...{ clientIntentId: "priced", pickup: cologne, dropoff: bonn, vehicleTypeId: "long-van" },
    pricing: { case: "noPrice", value: true },
  });
  const centsAfter = async (memberId: string | undefined, amountCents?: bigint) => {
    const agreedPrice = amountCents === undefined ? undefined : { amountCents, currency: "EUR" };
    const request = { id: order?.id, assignment: { memberId, agreedPrice }, forceReassign: true };
    return (await dispatcher.assignInternalOrder(request)).order?.assignment?.agreedPrice?.amountCents;
  };
  expect(await centsAfter(one, 8_000n)).toBe(8_000n);
  expect(await centsAfter(one)).toBe(8_000n);
  expect(await centsAfter(one, 0n)).toBeUndefined();
  await centsAfter(one, 8_000n);
  expect(await centsAfter(other)).toBeUndefined();
});

it.each([
  {
    who: "another driver once",
    email: "anton.weber@trovela.example",
    heard: ["order.assigned", "order.route_updated"],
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
  for (const { waypointId } of order?.routeWaypoints ?? []) {
    await dispatcher.updateWaypointTimeWindow({ orderId: order?.id, waypointId, timeWindow: { start, end } });
  }
  expect(noticesOf(userId, stored({ id: order?.id }))).toEqual(heard);
});

it("offers an order again that a driver on his own gives back", async () => {
  const { id } = await marketplaceOrder("jana.hoffmann");
  await orders("emre.yildiz").driverAcceptOrder({ id });
  await orders("emre.yildiz").driverReleaseOrder({ id });
  expect(stored({ id }).trackingStage).toBe(OrderTrackingStage.FINDING_DRIVER);
  await orders("holger.lahn").claimMarketplaceOrder({ id });
  expect(stored({ id }).marketplaceClaim?.fleetName).toBe("Lahn Kurier GmbH");
});

it("pays and tells the driver whose order is cancelled on his way, and takes no more money for it", async () => {
  const order = await marketplaceOrder("jana.hoffmann");
  const { id } = order;
  await orders("emre.yildiz").driverAcceptOrder({ id });
  await orders("emre.yildiz").driverAcknowledgeOrder({ id });
  const { quote } = await orders("jana.hoffmann").getOrderCancellationQuote({ id });
  const feeCents = quote?.fee?.amountCents ?? 0n;
  expect(feeCents).toBeGreaterThan(0n);
  await orders("jana.hoffmann").cancelOrder({ id, cancellationFee: quote?.fee });
  expect(platform.store.earnings.get(`cancellation-fee-${id}`)).toMatchObject({
    ...{ kind: EarningsEntryType.CANCELLATION_FEE, direction: "credit", amountCents: feeCents },
  });
  expect(noticesOf("user-emre", order)).toEqual(["order.cancelled"]);
  expect(noticesOf("user-jana", order)).not.toContain("order.cancelled");

  const unpaid = await marketplaceOrder("jana.hoffmann", "none");
  const page = await paymentPage("jana.hoffmann", unpaid.id);
  await orders("jana.hoffmann").cancelOrder({ id: unpaid.id });
  expect(await (await fetch(page, pay)).text()).toContain("Payment cancelled");
  expect(stored(unpaid)).toMatchObject({ status: OrderStatus.CANCELLED, payment: { status: PaymentStatus.CANCELLED } });
});

it("keeps an order cancelled for a carrier who has not seen that yet", async () => {
  const [carrier, memberId] = [orders("holger.lahn"), "member-holger"];
  const { id } = await marketplaceOrder("jana.hoffmann");
  await carrier.claimMarketplaceOrder({ id });
  await orders("jana.hoffmann").cancelOrder({ id });
  const { order: offered } = await orders("tobias.arndt").createInternalOrder({
    ...{ clientIntentId: "offered", pickup: cologne, dropoff: bonn, vehicleTypeId: "long-van" },
    pricing: { case: "noPrice", value: true },
  });
  await orders("tobias.arndt").assignInternalOrder({
    id: offered?.id,
    carrierOffer: { carrierOrganizationId: "org-lahn" },
  });
  await orders("tobias.arndt").cancelOrder({ id: offered?.id });
  const assigned = carrier.assignMarketplaceOrder({ id, assignment: { memberId } });
  await expect(assigned).rejects.toThrow("the order is cancelled");
  await expect(carrier.releaseMarketplaceClaim({ id })).rejects.toThrow("the order is cancelled");
  const answer = carrier.answerCarrierOffer({ id: offered?.id, answer: CarrierOfferAnswer.ACCEPT });
  await expect(answer).rejects.toThrow("order not found");
});

it("pays once from a balance, which a cancelled order leaves with all but the fee", async () => {
  const customer = orders("karsten.bergmann");
  const { id, organizationId } = await marketplaceOrder("karsten.bergmann", "ledger");
  const wallet = createClient(WalletService, transports["karsten.bergmann"] as Transport);
  const before = ledgerOf(platform.store, organizationId).balanceCents;
  const page = await paymentPage("karsten.bergmann", id);
  const payment = { orderId: id, action: LedgerOperation.RESERVE };
  const { entry } = await wallet.recordLedgerPayment(payment);
  await expect(wallet.recordLedgerPayment(payment)).rejects.toThrow("the order is paid");
  expect(await (await fetch(page, pay)).text()).toContain("Payment cancelled");
  await orders("emre.yildiz").driverAcceptOrder({ id });
  await orders("emre.yildiz").driverAcknowledgeOrder({ id });
  const { quote } = await customer.getOrderCancellationQuote({ id });
  await customer.cancelOrder({ id, cancellationFee: quote?.fee });
  const amountCents = quote?.fee?.amountCents ?? 0n;
  expect(ledgerOf(platform.store, organizationId)).toMatchObject({
    balanceCents: before - amountCents,
    pendingCents: 0n,
  });
  expect(platform.store.ledgerEntries.get(entry?.id ?? "")).toMatchObject({ amountCents, effectiveStatus: "settled" });
});

it("lets a driver report that nobody came once the free time is over, for the price of a late cancellation", async () => {
  const { id, fareTotal } = await marketplaceOrder("jana.hoffmann");
  const emre = orders("emre.yildiz");
  await emre.driverAcceptOrder({ id });
  await emre.driverRecordWaypointEvent({ orderId: id, waypoint: { index: 0 }, kind: ARRIVED });
  platform.clock.advance(14 * MINUTE_MS);
  await expect(emre.driverMarkOrderNoShow({ id })).rejects.toThrow("free waiting time");
  platform.clock.advance(MINUTE_MS);
  await emre.driverMarkOrderNoShow({ id, reason: "Nobody there" });
  const keptCents = (fareTotal?.amountCents ?? 0n) / 2n;
  expect(platform.store.refunds.list(id)).toMatchObject([
    { amount: { amountCents: (fareTotal?.amountCents ?? 0n) - keptCents }, reason: "Nobody there" },
  ]);
  expect(stored({ id }).cancellation).toMatchObject({
    settlementAmount: { amountCents: keptCents },
    feeSettlementStatus: CancellationFeeSettlementStatus.SETTLED,
  });
});

it.each([
  { paymentMethod: "stripe", blocks: 2n, consent: true },
  { paymentMethod: "stripe", blocks: 0n },
  // Who comes early waits at his own expense.
  { paymentMethod: "stripe", blocks: 1n, consent: true, minutesEarly: 15 },
  // The driver has been given what was agreed.
  { paymentMethod: "cash", blocks: 0n },
])(
  "adds $blocks blocks of waiting to an order paid by $paymentMethod",
  async ({ paymentMethod, blocks, consent, minutesEarly = 0 }) => {
    const order = await marketplaceOrder("jana.hoffmann", paymentMethod, consent);
    const { id, fareTotal } = order;
    stored(order).scheduledTime = new Date(platform.clock.now().getTime() + minutesEarly * MINUTE_MS).toISOString();
    const emre = orders("emre.yildiz");
    await emre.driverAcceptOrder({ id });
    for (const index of [0, 1]) {
      await emre.driverRecordWaypointEvent({ orderId: id, waypoint: { index }, kind: ARRIVED });
      // A quarter of an hour is free at each stop, then every quarter that has begun counts.
      platform.clock.advance((index === 0 ? 31 : 14) * MINUTE_MS);
      await emre.driverRecordWaypointEvent({ orderId: id, waypoint: { index }, kind: COMPLETED });
    }
    const waitingCents = blocks * (order.pricingSnapshot?.waitingTerms?.blockPriceCents ?? 0n);
    const done = stored(order);
    expect(done.extras.map(({ extraId }) => extraId)).toEqual(blocks ? ["waiting-fee-1"] : []);
    expect(done.fareTotal?.amountCents).toBe((fareTotal?.amountCents ?? 0n) + waitingCents);
    expect(done.settlement?.summary?.grossCents).toBe(done.fareTotal?.amountCents);
    expect(noticesOf("user-jana", order)).toEqual(["order.driver_found", "order.delivered"]);
  },
);

it("gives back the orders of a driver who leaves, but for the goods that he has on board", async () => {
  const ofDriver = (userId: unknown) =>
    platform.store.orders.list(FLEET).filter(({ assignment }) => assignment?.driverUserId === userId);
  const statesOf = (userId: unknown) => ofDriver(userId).map(({ status }) => status);
  const { ACCEPTED, IN_TRANSIT } = OrderStatus;
  const leaving = driversOf(FLEET).find(({ userId }) =>
    [ACCEPTED, IN_TRANSIT].every((status) => statesOf(userId).includes(status)),
  );
  const planned = driversOf(FLEET).find(({ userId }) =>
    platform.store.tours
      .list(FLEET)
      .some(({ status, assignedDriverUserId }) => status === TourStatus.DISPATCHED && assignedDriverUserId === userId),
  );
  const waiting = ofDriver(leaving?.userId).filter(({ status }) => status === ACCEPTED);
  const loaded = ofDriver(leaving?.userId).find(({ status }) => status === IN_TRANSIT);
  const sent = platform.store.tours.list(FLEET).find((tour) => {
    return tour.status === TourStatus.DISPATCHED && tour.assignedDriverUserId === planned?.userId;
  });

  const email = "sabine.kessler@trovela.example";
  const owner = { cookie: cookieOf(await postAuth(platform, "/sign-in/email", { email, password: "Trovela-2026!" })) };
  for (const member of [leaving, planned]) {
    const removal = { memberIdOrEmail: String(member?.id), organizationId: FLEET };
    const answer = await postAuth(platform, "/organization/remove-member", removal, owner);
    expect(answer.status).toBe(200);
  }

  expect(waiting.map((order) => stored(order).assignment)).toEqual(waiting.map(() => undefined));
  expect(loaded && stored(loaded).assignment?.driverUserId).toBe(leaving?.userId);
  const dispatch = createClient(DispatchService, transports["tobias.arndt"] as Transport);
  const { internalOrder } = await dispatch.getOrderDispatchStatus({ orderId: loaded?.id });
  expect(internalOrder?.exception).toBe(DispatchExceptionKind.DRIVER_UNRESPONSIVE);

  const again = platform.store.tours.get(sent?.id ?? "");
  expect(again).toMatchObject({ status: TourStatus.PLANNED, assignedDriverUserId: "" });
  expect(again?.stops.map(({ stopId }) => stopId)).toEqual(sent?.stops.map(({ stopId }) => stopId));
  expect(again?.stops.every(({ orderId }) => stored({ id: orderId }).tourId === sent?.id)).toBe(true);
});
