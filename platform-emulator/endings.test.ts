/*
 * Tests what the platform ends or renews when time passes: searches, unpaid orders, claims,
 * offers, marketplace jobs and payouts. The tests move the platform's clock instead of waiting,
 * stop shortly before a deadline and again shortly after it, and then look into the store. Actions
 * go through the same clients that a user's app would use.
 */
import { timestampDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { createClient } from "@connectrpc/connect";
import { afterEach, beforeEach, expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { CarrierEngagementState, type Order, OrderCancellationKind, OrderService } from "#sdk/gen/orders/v1/order_pb";
import { PaymentService } from "#sdk/gen/payments/v1/checkout_pb";
import { type Platform, startPlatform, transportFor } from "./index";
import { isOnMarketplace } from "./orders/order-access";

const HOUR_MS = 3_600_000;
const DAY_MS = 24 * HOUR_MS;
const cologne = { address: "Industriestraße 14, 50735 Köln", latitude: 50.973, longitude: 6.962 };
const bonn = { address: "Bornheimer Straße 180, 53119 Bonn", latitude: 50.738, longitude: 7.083 };

let platform: Platform;
// A new platform for each test, because the tests push the clock forward by hours or days.
beforeEach(async () => {
  platform = await startPlatform();
});
afterEach(() => platform.stop());

/**
 * Reads the order anew on each call, so a test sees the state after the last wait.
 */
const stored = (id = "") => platform.store.orders.get(id) as Order;
/**
 * Counts from the platform's clock, which may be far ahead of the real one.
 */
const inHours = (hours: number) => new Date(platform.clock.now().getTime() + hours * HOUR_MS).toISOString();

/** Time goes by, and somebody looks. */
async function wait(ms: number): Promise<void> {
  platform.clock.advance(ms);
  await fetch(platform.origin);
}

it.each([
  { what: "the search for a driver", isPaid: true, kind: OrderCancellationKind.NO_DRIVER_FOUND },
  { what: "the wait for a payment", isPaid: false, kind: OrderCancellationKind.PAYMENT_FAILED },
])("gives up $what when the pickup has passed, and keeps no money", async ({ isPaid, kind }) => {
  const transport = await transportFor(platform, "jana.hoffmann@trovela.example");
  const orders = createClient(OrderService, transport);
  const route = { pickup: cologne, dropoff: bonn, vehicleTypeId: "small-van" };
  const { quoteId } = await orders.estimateOrderPrice(route);
  const wanted = { ...route, quoteId, paymentMethod: "stripe", scheduledTime: inHours(5) };
  const { order } = await orders.createOrder(wanted);
  const payment = { orderId: order?.id, acceptsHostedCheckout: true };
  const { checkoutUrl } = await createClient(PaymentService, transport).createPaymentIntent(payment);
  // A function, because the customer pays once in time and then tries again after the end.
  const pay = () => fetch(checkoutUrl, { method: "POST", body: new URLSearchParams({ action: "pay" }) });
  if (isPaid) await pay();

  // Six minutes before the pickup the order still stands, and only the paid one is offered to
  // drivers.
  await wait(4.9 * HOUR_MS);
  expect(stored(order?.id).status).toBe(OrderStatus.PENDING);
  expect(isOnMarketplace(stored(order?.id))).toBe(isPaid);
  // Now 5.1 hours have gone by, and the pickup was due after 5.
  await wait(0.2 * HOUR_MS);
  // A payment that comes too late must neither revive the order nor leave money behind.
  await pay();
  expect(stored(order?.id)).toMatchObject({ status: OrderStatus.CANCELLED, cancellation: { kind } });
  // The paid order has exactly one refund, over the full fare, even after the second attempt. The
  // unpaid one has none.
  const refunds = platform.store.refunds.list(order?.id);
  expect(refunds).toMatchObject(isPaid ? [{ amount: order?.fareTotal }] : []);
});

it("gives a job back to the marketplace for which a fleet has found no driver in time", async () => {
  const orders = createClient(OrderService, await transportFor(platform, "holger.lahn@trovela.example"));
  const id = platform.store.orders.list().find(isOnMarketplace)?.id;
  const { order } = await orders.claimMarketplaceOrder({ id });
  const { assignBy } = order?.marketplaceClaim ?? {};
  // A missing deadline counts as 0, which makes the wait negative.
  const untilThenMs = (assignBy ? timestampMs(assignBy) : 0) - platform.clock.now().getTime();
  // One minute before the deadline the claim still holds. The next wait ends one minute after it.
  await wait(untilThenMs - 60_000);
  expect(isOnMarketplace(stored(id))).toBe(false);
  await wait(120_000);
  expect(isOnMarketplace(stored(id))).toBe(true);
  expect(platform.store.notifications.list("user-holger").at(-1)?.kind).toBe("order.claim_ended");
});

it("always has jobs for drivers, with their docks", async () => {
  const jobs = () => platform.store.orders.list().filter(isOnMarketplace);
  // The ids are noted so that the same jobs can be recognised after nine days.
  const before = jobs().map(({ id }) => id);
  await wait(9 * DAY_MS);
  expect(jobs().map(({ id }) => id)).toEqual(before);
  // The same jobs are still there, so their pickups must have moved along with the clock.
  expect(jobs().every(({ scheduledTime }) => new Date(scheduledTime) > platform.clock.now())).toBe(true);
  const slots = platform.store.facilityBookings.list().filter(({ orderId }) => before.includes(orderId));
  // Without this, the loop below would pass with no slots at all.
  expect(slots).not.toEqual([]);
  for (const { orderId, scheduledStart } of slots) {
    // The dock has to move with its job: the slot begins at the very time for which the order is
    // scheduled.
    expect(scheduledStart && timestampDate(scheduledStart).toISOString()).toBe(stored(orderId).scheduledTime);
  }
});

// The nearer the pickup, the shorter the offer lives, down to half an hour for one that has
// already passed.
it.each([
  { pickupIn: 24, hours: 4 },
  { pickupIn: 2, hours: 2 },
  { pickupIn: -1, hours: 0.5 },
])("ends an offer for a pickup in $pickupIn hours after $hours", async ({ pickupIn, hours }) => {
  const orders = createClient(OrderService, await transportFor(platform, "tobias.arndt@trovela.example"));
  const { order } = await orders.createInternalOrder({
    ...{ pickup: cologne, dropoff: bonn, vehicleTypeId: "long-van", scheduledTime: inHours(pickupIn) },
    pricing: { case: "noPrice", value: true },
  });
  await orders.assignInternalOrder({ id: order?.id, carrierOffer: { carrierOrganizationId: "org-lahn" } });
  const state = () => stored(order?.id).carrierEngagement?.state;
  // Six minutes before the end, then six minutes after it: for a pickup in 24 hours that is 3.9
  // and 4.1 hours.
  await wait((hours - 0.1) * HOUR_MS);
  expect(state()).toBe(CarrierEngagementState.OFFERED);
  await wait(0.2 * HOUR_MS);
  expect(state()).toBe(CarrierEngagementState.EXPIRED);
  const notices = platform.store.notifications.list("user-tobias").filter(({ data }) => data.orderId === order?.id);
  // Compares the whole list, so a second notice for the same order would fail the test.
  expect(notices.map(({ kind }) => kind)).toEqual(["order.carrier_offer_expired"]);
});

it("pays a driver out every week, and the money arrives", async () => {
  const latest = () => platform.store.payouts.list("org-yildiz").at(-1)?.payout;
  // Remembered so that the new payout can be told from the one that was there before.
  const known = latest()?.payoutId;
  const totals = platform.store.ledgers.get("org-yildiz");
  await wait(DAY_MS);
  expect(latest()?.payoutId).not.toBe(known);
  expect(latest()?.status).toBe("in_transit");
  // The balance is read after the wait, from the ledger fetched before it. The payout has emptied
  // it.
  expect(totals?.availableCents).toBe(0n);
  // Four days after the start the same latest payout has gone from in transit to paid.
  await wait(3 * DAY_MS);
  expect(latest()?.status).toBe("paid");
});
