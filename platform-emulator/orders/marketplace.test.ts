/*
 * Exercises the marketplace and the work with partner fleets through real clients, against one
 * platform that is started once for all tests. The tests share its store and clock, so what one of
 * them changes is still there for the next. Most steps go through the services as a signed-in
 * person; the store is touched directly to change settings, to find a fitting order or to look at
 * notices and assignments.
 */
import { ConnectError, createClient } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { DispatchRowAction, DispatchService } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import { CarrierOfferAnswer, OrderOrigin, OrderService, ProofOfDeliveryWaiverActor } from "#sdk/gen/orders/v1/order_pb";
import { MarketplaceOrderVisibility } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { type Platform, startPlatform } from "../platform";
import { HOME_SITES } from "../seed/sites";
import { transportFor } from "../testing/sign-in";

const { BOTH } = MarketplaceOrderVisibility;

/**
 * Filled by the hook below, so it can be used inside tests and helpers but not while the file is
 * loading.
 */
let platform: Platform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.stop());

/**
 * Each call signs the person in anew and gives a client that acts as him.
 */
const ordersOf = async (person: string) =>
  createClient(OrderService, await transportFor(platform, `${person}@trovela.example`));

it("shows open orders without the people whom they concern", async () => {
  const { richOrders } = await (await ordersOf("emre.yildiz")).listAvailableOrders({ limit: 200 });
  const details = richOrders.flatMap(({ order }) => order?.waypointDetails ?? []);
  // Makes sure that place names are shown at all. Otherwise the comparison below would also pass
  // on an empty list.
  expect(details.some(({ placeName }) => placeName)).toBe(true);
  const people = new Set([...HOME_SITES.map(({ name }) => name), "Jana Hoffmann", "Karsten Bergmann"]);
  // Gathers the four fields in which a name could slip through: place, contact, party and the
  // party's organization.
  const shown = richOrders.flatMap(({ order }) => [
    ...(order?.waypointDetails ?? []).flatMap(({ placeName, contact }) => [placeName, contact?.name]),
    ...(order?.parties ?? []).flatMap(({ displayName, organizationName }) => [displayName, organizationName]),
  ]);
  // Empty names are dropped first; whatever is left over is printed by a failing test as the very
  // names that were shown.
  expect(shown.filter((name) => name && people.has(name))).toEqual([]);
});

it("shows a fleet's drivers open orders only where the fleet says so", async () => {
  const orders = await ordersOf("anton.weber");
  expect((await orders.listAvailableOrders({})).total).toBe(0);
  const settings = platform.store.fleetSettings.get("org-rheinland");
  // The setting is changed right in the store and stays changed for the tests that follow.
  if (settings) settings.marketplaceOrderVisibility = BOTH;
  expect((await orders.listAvailableOrders({})).total).toBeGreaterThan(0);
});

it("tells a fleet's dispatchers which job their driver has accepted", async () => {
  const settings = platform.store.fleetSettings.get("org-rheinland");
  // Both settings are needed: the visibility fills the driver's list, and allowDriverSelf lets him
  // accept from it.
  if (settings) Object.assign(settings, { allowDriverSelf: true, marketplaceOrderVisibility: BOTH });
  const orders = await ordersOf("anton.weber");
  const { richOrders } = await orders.listAvailableOrders({ limit: 200 });
  // When no such order is open, the empty id makes the acceptance fail, and the test with it.
  const id = richOrders.find(({ order }) => order?.vehicleTypeId === "small-van")?.order?.id ?? "";
  await orders.driverAcceptOrder({ id });
  // The first user is to have the notice, the second is not. Only notices about this very order
  // count.
  const told = ["user-tobias", "user-driver-01"].map((userId) =>
    platform.store.notifications
      .list(userId)
      .some(({ kind, data }) => kind === "order.job_accepted" && data.orderId === id),
  );
  expect(told).toEqual([true, false]);
});

it("lets a marketplace driver go on whose recipient refuses", async () => {
  const emre = await ordersOf("emre.yildiz");
  // The seed must hold an order that this driver has on the road; the test does not bring one
  // about.
  const order = platform.store.orders
    .list()
    .find(({ assignment, status }) => assignment?.driverUserId === "user-emre" && status === OrderStatus.IN_TRANSIT);
  const orderId = order?.id ?? "";
  const { routeProgress } = await emre.getOrderStatus({ id: orderId });
  const waypoint = routeProgress?.nextWaypoint;
  const { issue } = await emre.reportOrderIssue({ orderId, waypoint, note: "The recipient refuses the goods" });
  // The platform runs on its own clock, so time is moved on instead of waited for.
  platform.clock.advance(20_000);
  await emre.getOrderIssue({ orderId, issueId: issue?.id ?? "" });
  const { proofOfDelivery } = await emre.getOrderProofOfDelivery({ orderId });
  const checkpoint = proofOfDelivery?.checkpoints.find(({ waypointId }) => waypointId === waypoint?.waypointId);
  // The stop is waived in the name of the platform, not of the driver who reported the issue.
  expect(checkpoint?.waiver?.actor).toBe(ProofOfDeliveryWaiverActor.PLATFORM_ADMIN);
});

it("hands a customer's order to a partner at the agreed price, who answers and sends whom he likes", async () => {
  const [tobias, holger] = [await ordersOf("tobias.arndt"), await ordersOf("holger.lahn")];
  // An unspecified origin tells a customer's order from one that the fleet filed itself.
  const order = platform.store.orders
    .list("org-rheinland")
    .find(({ origin, assignment }) => origin === OrderOrigin.UNSPECIFIED && !assignment);
  const id = order?.id ?? "";
  const agreedPrice = { amountCents: 12_000n, currency: "EUR" };
  // Wrapped in a function because the same offer is made twice, once to be declined and once to be
  // accepted.
  const offer = () =>
    tobias.assignInternalOrder({ id, carrierOffer: { carrierOrganizationId: "org-lahn", agreedPrice } });
  const noticesOf = (userId: string) =>
    platform.store.notifications.list(userId).flatMap(({ kind, data }) => (data.orderId === id ? [kind] : []));

  await offer();
  const { order: offered } = await holger.getOrder({ id });
  // The partner sees the agreed 12,000 cents as the fare and no expected earnings.
  expect([offered?.fareTotal?.amountCents, offered?.expectedEarnings]).toEqual([agreedPrice.amountCents, undefined]);
  await holger.answerCarrierOffer({ id, answer: CarrierOfferAnswer.DECLINE });
  // The whole list is compared, so this is the only notice about the order that Tobias has had so
  // far.
  expect(noticesOf("user-tobias")).toEqual(["order.carrier_declined"]);

  // A declined order can be offered again to the same partner.
  await offer();
  await holger.answerCarrierOffer({ id, answer: CarrierOfferAnswer.ACCEPT });
  // The second assignment replaces the first, which shows that the partner may change his mind.
  for (const driverUserId of ["user-jannis", "user-selma"]) {
    await holger.assignMarketplaceOrder({ id, assignment: { driverUserId }, privateOrder: true });
  }
  const actionsOf = async (person: string) => {
    const dispatch = createClient(DispatchService, await transportFor(platform, `${person}@trovela.example`));
    return (await dispatch.getOrderDispatchStatus({ orderId: id })).internalOrder?.allowedActions;
  };
  expect(platform.store.orders.get(id)?.assignment?.driverUserId).toBe("user-selma");
  // Whoever carries the order out may change the driver. The fleet that gave it away no longer
  // can.
  expect(await actionsOf("holger.lahn")).toContain(DispatchRowAction.REASSIGN);
  expect(await actionsOf("tobias.arndt")).not.toContain(DispatchRowAction.REASSIGN);
});

it("gives a driver a job with the vehicle that he usually takes, but none for which that is too small", async () => {
  const orders = await ordersOf("emre.yildiz");
  const { richOrders } = await orders.listAvailableOrders({ limit: 200 });
  const jobFor = (type: string) => ({ id: richOrders.find(({ order }) => order?.vehicleTypeId === type)?.order?.id });
  // A success would give a response here instead of an error. The reasons would then be empty and
  // the comparison below would fail.
  const refusal = await orders.driverAcceptOrder(jobFor("truck-12")).catch(ConnectError.from);
  const reasons = refusal instanceof ConnectError ? refusal.findDetails(ErrorInfoSchema) : [];
  expect(reasons.map(({ reason }) => reason)).toEqual(["DRIVER_VEHICLE_UNSUITABLE"]);
  // No vehicle is named in the request, so the plate shows that one was chosen for him.
  const { order } = await orders.driverAcceptOrder(jobFor("small-van"));
  expect(order?.assignment?.vehicleSnapshot?.maskedPlate).toBeTruthy();
});
