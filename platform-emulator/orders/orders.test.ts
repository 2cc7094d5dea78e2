/*
 * Drives the order service through real clients against one platform that all the tests share, and
 * checks answers, refusals and what ends up in the store. Several people from different
 * organizations are signed in once at the start, so a test can act as one and look as another.
 * Since orders, notifications and the clock carry over from test to test, the tests use their own
 * intent ids, filter by order id or compare with a count taken before.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError, createClient, type Transport } from "@connectrpc/connect";
import { createConnectTransport } from "@connectrpc/connect-node";
import { afterAll, beforeAll, expect, it } from "vitest";
import { RewardType } from "#sdk/gen/admin/v1/admin_pb";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import {
  CarrierEngagementState,
  CarrierOfferAnswer,
  OrderService,
  OrderTrackingStage,
  WaypointEventKind,
} from "#sdk/gen/orders/v1/order_pb";
import { PaymentService } from "#sdk/gen/payments/v1/checkout_pb";
import { MissionRewardSchema } from "#sdk/gen/promotions/v1/missions_pb";
import { FleetTelemetryService } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { type Platform, startPlatform, transportFor } from "../index";

let platform: Platform;
const transports: Record<string, Transport> = {};
/**
 * The transports are filled in beforeAll, so this can be called inside a test but not while the
 * file loads.
 */
const orders = (person: string) => createClient(OrderService, transports[person] as Transport);

beforeAll(async () => {
  platform = await startPlatform();
  const people = ["sabine.kessler", "tobias.arndt", "holger.lahn", "karsten.bergmann", "emre.yildiz"];
  // People sign in side by side, each writing to his own key. The hook waits for all of them and
  // has 30 seconds for it.
  const signedIn = people.map(async (person) => {
    transports[person] = await transportFor(platform, `${person}@trovela.example`);
  });
  await Promise.all(signedIn);
}, 30_000);
afterAll(() => platform.stop());

const cologne = { address: "Industriestraße 14, 50735 Köln", latitude: 50.973, longitude: 6.962 };
const bonn = { address: "Bornheimer Straße 180, 53119 Bonn", latitude: 50.738, longitude: 7.083 };

/**
 * The intent id marks one attempt to create an order. Tests that want a new order need a new id,
 * and those about repetition reuse one on purpose.
 */
const newOrder = (clientIntentId: string, agreedPriceCents = 12_900n) => ({
  clientIntentId,
  pickup: cologne,
  dropoff: bonn,
  vehicleTypeId: "long-van",
  pricing: { case: "agreedPriceCents" as const, value: agreedPriceCents },
});

/**
 * Turns a refused call into plain values to compare. A call that succeeds must not pass for a
 * refusal: its "answered" becomes an error with the code Unknown, which matches none of the
 * expected codes.
 */
const refusalOf = async (call: Promise<unknown>) => {
  const error = ConnectError.from(
    await call.then(
      () => "answered",
      (reason) => reason,
    ),
  );
  const [info] = error.findDetails(ErrorInfoSchema);
  return { code: error.code, reason: info?.reason, metadata: info?.metadata };
};

it("keeps an amount that no JavaScript number can hold", async () => {
  // This is 2^53 + 1. As a JavaScript number it would be rounded to 9007199254740992, so one
  // conversion on the way through request, store or answer would show.
  const { order } = await orders("sabine.kessler").createInternalOrder(newOrder("large", 9007199254740993n));
  const read = await orders("tobias.arndt").getOrder({ id: order?.id });
  expect(read.order?.fareTotal?.amountCents).toBe(9007199254740993n);
});

it("shows a new order to the colleagues, tells the gateway, and hides it from other organizations", async () => {
  const heard: string[] = [];
  // Listens before the order is created, as the event would otherwise be missed, and stops right
  // after it so that nothing later is collected.
  const stop = platform.events.subscribe(({ topic }) => heard.push(topic));
  const { order } = await orders("sabine.kessler").createInternalOrder(newOrder("shared"));
  stop();
  const id = order?.id ?? "";
  expect(heard).toContain(`orders.org-rheinland.${id}.updated`);
  const filter = { q: id, limit: 10 };
  expect((await orders("tobias.arndt").listInternalOrders(filter)).orders.map((entry) => entry.id)).toEqual([id]);
  expect((await orders("holger.lahn").listOrders(filter)).total).toBe(0);
  // The answer is NotFound and not a lack of permission, so a stranger does not learn that the
  // order exists.
  expect(await refusalOf(orders("holger.lahn").getOrder({ id }))).toMatchObject({ code: Code.NotFound });
});

it("refuses a change that was made for an older state", async () => {
  const { order } = await orders("sabine.kessler").createInternalOrder(newOrder("edited"));
  // Both changes carry the etag from the creation. The first one makes it out of date, so the
  // second is refused with Aborted instead of overwriting the note.
  const change = { id: order?.id, etag: order?.etag, updateMask: { paths: ["notes"] } };
  const changed = await orders("sabine.kessler").updateOrderDetails({ ...change, notes: "Hintereingang" });
  expect(changed.order?.notes).toBe("Hintereingang");
  const late = orders("tobias.arndt").updateOrderDetails({ ...change, notes: "Vordereingang" });
  expect(await refusalOf(late)).toMatchObject({ code: Code.Aborted });
});

it("takes an order back from a partner until he has a driver", async () => {
  const contractor = orders("sabine.kessler");
  const { order: created } = await contractor.createInternalOrder(newOrder("handed on"));
  const carrierOffer = { carrierOrganizationId: "org-lahn" };
  const { order } = await contractor.assignInternalOrder({ id: created?.id, etag: created?.etag, carrierOffer });
  const withdrawn = await contractor.withdrawCarrierOffer({ id: order?.id, etag: order?.etag });
  expect(withdrawn.order?.carrierEngagement?.state).toBe(CarrierEngagementState.WITHDRAWN);
  // Takes the etag from after the withdrawal. With an old one the refusal could come from the
  // etag, while FailedPrecondition shows that it is the state of the offer that forbids it.
  const again = { id: order?.id, etag: withdrawn.order?.etag };
  expect(await refusalOf(contractor.withdrawCarrierOffer(again))).toMatchObject({ code: Code.FailedPrecondition });
  const late = orders("holger.lahn").answerCarrierOffer({ ...again, answer: CarrierOfferAnswer.ACCEPT });
  // Once the offer is withdrawn, the partner no longer finds the order at all, so he cannot accept
  // it late.
  expect(await refusalOf(late)).toMatchObject({ code: Code.NotFound });
});

it("tells the contractor too what a partner's driver reports", async () => {
  const carrierOffer = { carrierOrganizationId: "org-lahn" };
  const { order } = await orders("sabine.kessler").createInternalOrder({ ...newOrder("refused"), carrierOffer });
  const id = order?.id ?? "";
  const partner = orders("holger.lahn");
  // The order of these steps counts: the partner accepts the offer, then assigns a driver, and
  // then the driver can report. Here the partner drives himself.
  await partner.answerCarrierOffer({ id, answer: CarrierOfferAnswer.ACCEPT });
  await partner.assignMarketplaceOrder({ id, assignment: { driverUserId: "user-holger" } });
  await partner.reportOrderIssue({ orderId: id, note: "The recipient refuses the goods" });
  // Looks at a colleague of the person who created the order, so the report has to reach the
  // organization and not just her. Filtering by order id leaves out what other tests have caused.
  const heard = platform.store.notifications.list("user-tobias").filter(({ data }) => data.orderId === id);
  expect(heard.map(({ kind }) => kind)).toContain("order.issue_status_changed");
});

it("makes one order for one attempt, also when the first answer was lost", async () => {
  const client = orders("sabine.kessler");
  const { total: before } = await client.listInternalOrders({});
  // Drops the answer after the order has been made, once. The client sees an error although the
  // order exists, and has to try again.
  platform.faults.add({ path: "/orders.v1.OrderService/CreateInternalOrder", times: 1, drop: "after" });
  await expect(client.createInternalOrder(newOrder("lost"))).rejects.toThrow();
  // Two retries at the same time must both be given the order from the lost attempt. The total
  // then shows one more order than before, not three.
  const answers = await Promise.all([1, 2].map(() => client.createInternalOrder(newOrder("lost"))));
  expect(answers[0]?.order?.id).toBe(answers[1]?.order?.id);
  expect((await client.listInternalOrders({})).total).toBe(before + 1);
  // The same intent id with another price is no repetition but a different order, so it is
  // refused.
  expect(await refusalOf(client.createInternalOrder(newOrder("lost", 1n)))).toMatchObject({
    reason: "IDEMPOTENCY_KEY_REUSED",
  });
});

it("makes one order of an e-mail that two people have open, and a second one for whoever wants both", async () => {
  // The intent ids differ from call to call, so here it is the conversation together with the rest
  // of the order that reveals a repetition.
  const order = (key: string, scheduledTime = "2027-03-01T08:00:00Z") => ({
    ...newOrder(key),
    scheduledTime,
    sourceConversationId: "email-ellerkamp",
  });
  const first = await orders("sabine.kessler").createInternalOrder(order("one truck"));
  // The time is the same moment written with milliseconds. It has to be compared as a moment,
  // because as text the two would differ and a second order would slip through. The refusal names
  // the first order.
  const repeated = orders("tobias.arndt").createInternalOrder(order("same truck", "2027-03-01T08:00:00.000Z"));
  expect(await refusalOf(repeated)).toMatchObject({
    reason: "IDEMPOTENCY_KEY_REUSED",
    metadata: { order_id: first.order?.id },
  });
  // Two ways to a further order: the person who made the first one asks again with a new intent
  // id, or a colleague chooses another time.
  await orders("sabine.kessler").createInternalOrder(order("another truck"));
  await orders("tobias.arndt").createInternalOrder(order("later truck", "2027-03-01T14:00:00Z"));
});

it("lets the larger of a code and an earned voucher count, and gives back what was spent", async () => {
  const customer = orders("karsten.bergmann");
  const { vouchers, missionRewards } = platform.store;
  const reward = create(MissionRewardSchema, {
    id: "earned",
    status: "available",
    rewardType: RewardType.DISCOUNT_AMOUNT,
    amountCents: 4_000n,
  });
  missionRewards.put(reward.id, reward, "org-bergmann");
  // The count is read afresh on each call and compared with its value at the start, so it does not
  // matter how often the code was used before.
  const redeemed = () => vouchers.list().find(({ code }) => code === "RHEIN10")?.redemptionCount;
  const before = redeemed();
  const route = { pickup: cologne, dropoff: bonn, vehicleTypeId: "long-van", promoCode: "RHEIN10" };
  // The quote id is taken out because the order has to name it. The discount is the earned 4_000,
  // so the voucher wins over the code sent along with the route.
  const { quoteId, ...quote } = await customer.estimateOrderPrice(route);
  expect(quote).toMatchObject({ discountKind: "voucher", discountTotalCents: 4_000n });
  const terms = { billingMode: "monthly_invoice", clientIntentId: "voucher" };
  const { order } = await customer.createOrder({ ...route, ...terms, quoteId });
  expect(order?.paymentMethod).toBe("invoice");
  const spent = () => [missionRewards.get("earned")?.status, redeemed()];
  // Only the voucher is used up. The code was entered but did not count, so its number of
  // redemptions stays the same, also after the cancellation.
  expect(spent()).toEqual(["redeemed", before]);
  await customer.cancelOrder({ id: order?.id });
  expect(spent()).toEqual(["available", before]);
  // The next test orders for the same organization, and a voucher left over would change its
  // discount.
  missionRewards.delete("earned");
});

it("offers a customer's order once it is paid, and moves it with its driver", async () => {
  const customer = orders("karsten.bergmann");
  const route = { pickup: cologne, dropoff: bonn, vehicleTypeId: "long-van" };
  const quote = await customer.estimateOrderPrice(route);
  const { fareSubtotalCents, customerFeeCents, fareTotalCents, discountTotalCents } = quote;
  // What he has earned by his orders counts though he has not looked at it.
  expect(discountTotalCents).toBeGreaterThan(0n);
  // With the numbers of the quote, the total must add up to the cent: the fare plus the customer's
  // fee, less the discount.
  expect(fareTotalCents).toBe(fareSubtotalCents + customerFeeCents - discountTotalCents);
  const request = { ...route, quoteId: quote.quoteId, paymentMethod: "stripe", clientIntentId: "paid" };
  const { order } = await customer.createOrder(request);
  const id = order?.id ?? "";
  // A new intent id makes this a new attempt, so the refusal comes from the quote, which is good
  // for one order.
  expect(await refusalOf(customer.createOrder({ ...request, clientIntentId: "again" }))).toMatchObject({
    reason: "ORDER_QUOTE_ALREADY_USED",
  });

  const driver = orders("emre.yildiz");
  // Before the payment the driver does not even find the order. The same call succeeds further
  // down, once it is paid.
  expect(await refusalOf(driver.driverAcceptOrder({ id }))).toMatchObject({ code: Code.NotFound });
  const payments = createClient(PaymentService, transports["karsten.bergmann"] as Transport);
  const { checkoutUrl } = await payments.createPaymentIntent({
    orderId: id,
    acceptsHostedCheckout: true,
    checkoutMethod: "paypal",
  });
  // Does what the button on the checkout page would do, by sending the form without a browser.
  await fetch(checkoutUrl, { method: "POST", body: new URLSearchParams({ action: "pay" }) });
  const { payment } = (await customer.getOrder({ id })).order ?? {};
  expect(payment).toMatchObject({ paymentMethodType: "paypal", cardLast4: "" });

  await driver.driverAcceptOrder({ id });
  const steps = [];
  // A route without stops has two waypoints, 0 for the pickup and 1 for the drop-off. Both are
  // reached and then completed, and the events are sent one after another because the stage is
  // read after each.
  for (const [index, kind] of [
    [0, WaypointEventKind.ARRIVED],
    [0, WaypointEventKind.COMPLETED],
    [1, WaypointEventKind.ARRIVED],
    [1, WaypointEventKind.COMPLETED],
  ] as const) {
    await driver.driverRecordWaypointEvent({ orderId: id, waypoint: { index }, kind });
    steps.push((await customer.getOrderStatus({ id })).trackingStage);
  }
  const { AT_PICKUP, EN_ROUTE, AT_WAYPOINT, DELIVERED } = OrderTrackingStage;
  // Arriving at the drop-off still reads AT_WAYPOINT. It takes the completed event there to turn
  // the stage to DELIVERED.
  expect(steps).toEqual([AT_PICKUP, EN_ROUTE, AT_WAYPOINT, DELIVERED]);
});

it("answers what is not built yet with Unimplemented, and nobody without a token", async () => {
  const telemetry = createClient(FleetTelemetryService, transports["sabine.kessler"] as Transport);
  // The caller is signed in, so the refusal is about the missing method and not about who asks.
  const snapshot = telemetry.createFleetVehicleTelemetrySnapshot({});
  expect(await refusalOf(snapshot)).toMatchObject({ code: Code.Unimplemented });
  // Built by hand, because transportFor would sign somebody in.
  const anonymous = createConnectTransport({ baseUrl: platform.origin, httpVersion: "1.1" });
  expect(await refusalOf(createClient(OrderService, anonymous).listOrders({}))).toMatchObject({
    code: Code.Unauthenticated,
  });
});

it("shows the picture of the vehicle for as long as somebody looks at the order", async () => {
  const client = orders("sabine.kessler");
  const { order: created } = await client.createInternalOrder(newOrder("pictured"));
  const vehicle = platform.store.fleetVehicles.list("org-rheinland").find(({ assignedDriverId }) => assignedDriverId);
  const assignment = { driverUserId: vehicle?.assignedDriverId, fleetVehicleId: vehicle?.id };
  await client.assignInternalOrder({ id: created?.id, assignment });
  // Moves the clock on after the assignment, so a link that was made then and ran out in the
  // meantime would fail. The list is read after that and has to hand out one that works.
  platform.clock.advance(20 * 60_000);
  const { orders: found } = await client.listInternalOrders({ q: created?.id, limit: 1 });
  const picture = await fetch(found[0]?.assignment?.vehicleSnapshot?.photoUrl ?? "");
  expect([picture.status, picture.headers.get("content-type")]).toEqual([200, expect.stringMatching(/^image/)]);
});
