/*
 * Plays customers' orders through the real service clients against one running platform: booking,
 * paying, accepting, cancelling and waiting. Helpers book and pay an order, and the tests then act
 * as customer, driver or carrier and check the answers and what the store holds. Platform, clock
 * and store are shared by all tests in order, so later ones see time that earlier ones let pass.
 * That is why expectations are tied to an order's id or to a balance read beforehand.
 */
import { createClient, type Transport } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import { OrderStatus, PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import {
  CancellationFeeSettlementStatus,
  CarrierOfferAnswer,
  type Order,
  OrderService,
  OrderTrackingStage,
  WaypointEventKind,
} from "#sdk/gen/orders/v1/order_pb";
import { PaymentService } from "#sdk/gen/payments/v1/checkout_pb";
import { EarningsEntryType } from "#sdk/gen/payments/v1/payments_common_pb";
import { LedgerOperation, WalletService } from "#sdk/gen/payments/v1/wallet_pb";
import { type Platform, startPlatform, transportFor } from "../index";
import { ledgerOf } from "../payments/ledger";

const MINUTE_MS = 60_000;
const { ARRIVED, COMPLETED } = WaypointEventKind;

let platform: Platform;
const transports: Record<string, Transport> = {};
/**
 * Makes a client that acts as this person. It works only for people signed in by beforeAll, since
 * the cast hides a missing transport.
 */
const orders = (person: string) => createClient(OrderService, transports[person] as Transport);

beforeAll(async () => {
  platform = await startPlatform();
  const people = ["tobias.arndt", "karsten.bergmann", "jana.hoffmann", "emre.yildiz", "holger.lahn"];
  // Signs everybody in at once; Promise.all below makes the first failure stop the whole run
  // before any test.
  const signedIn = people.map(async (person) => {
    transports[person] = await transportFor(platform, `${person}@trovela.example`);
  });
  await Promise.all(signedIn);
}, 30_000);
afterAll(() => platform.stop());

/**
 * Looks the order up anew by its id, so a test can compare the present state with values it took
 * earlier.
 */
const stored = ({ id = "" }: { id?: string }) => platform.store.orders.get(id) as Order;
/**
 * The kinds of notice a user got about one order, in the order of the list. Filtering by order
 * keeps out notices that other tests caused.
 */
const noticesOf = (userId: string, { id }: Order) =>
  platform.store.notifications.list(userId).flatMap(({ kind, data }) => (data.orderId === id ? [kind] : []));

const cologne = { address: "Industriestraße 14, 50735 Köln", latitude: 50.973, longitude: 6.962 };
const bonn = { address: "Bornheimer Straße 180, 53119 Bonn", latitude: 50.738, longitude: 7.083 };

/** An order of a customer for soon, which is paid and open to carriers. */
async function marketplaceOrder(
  person: string,
  paymentMethod = "stripe",
  postDeliveryChargesConsent = false,
): Promise<Order> {
  // The estimate and the order share one route, and the quote id ties the order to the estimated
  // price.
  const route = { pickup: cologne, dropoff: bonn, vehicleTypeId: "small-van" };
  const { quoteId } = await orders(person).estimateOrderPrice(route);
  // Taken from the platform's clock, not the computer's, because tests advance it. Otherwise
  // orders of later tests would lie in the past.
  const scheduledTime = platform.clock.now().toISOString();
  const wanted = { ...route, quoteId, paymentMethod, scheduledTime, clientIntentId: crypto.randomUUID() };
  const { order } = await orders(person).createOrder(wanted);
  // Only "stripe" is paid here, by posting to the hosted page. With "ledger", "cash" or "none" the
  // order comes back without that payment, and a test that needs one makes it itself.
  if (paymentMethod === "stripe") await fetch(await paymentPage(person, order?.id, postDeliveryChargesConsent), pay);
  return stored({ id: order?.id });
}

/**
 * Stands below its first use, which is fine: the helper runs only after the whole module is
 * loaded.
 */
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

it("offers an order again that a driver on his own gives back", async () => {
  const { id } = await marketplaceOrder("jana.hoffmann");
  await orders("emre.yildiz").driverAcceptOrder({ id });
  await orders("emre.yildiz").driverReleaseOrder({ id });
  // Released, the order is back in the search; the claim by a second carrier then proves that it
  // can really be taken again.
  expect(stored({ id }).trackingStage).toBe(OrderTrackingStage.FINDING_DRIVER);
  await orders("holger.lahn").claimMarketplaceOrder({ id });
  expect(stored({ id }).marketplaceClaim?.fleetName).toBe("Lahn Kurier GmbH");
});

it("pays and tells the driver whose order is cancelled on his way, and takes no more money for it", async () => {
  const order = await marketplaceOrder("jana.hoffmann");
  const { id } = order;
  await orders("emre.yildiz").driverAcceptOrder({ id });
  // Needed for a fee: a driver who was assigned less than three minutes ago and is not yet on his
  // way could be cancelled for free.
  await orders("emre.yildiz").driverAcknowledgeOrder({ id });
  const { quote } = await orders("jana.hoffmann").getOrderCancellationQuote({ id });
  const feeCents = quote?.fee?.amountCents ?? 0n;
  // Without this, a free cancellation would let the comparisons below pass with zero on both
  // sides.
  expect(feeCents).toBeGreaterThan(0n);
  // The customer sends back the fee that he was quoted, and the driver must be credited with the
  // same amount.
  await orders("jana.hoffmann").cancelOrder({ id, cancellationFee: quote?.fee });
  expect(platform.store.earnings.get(`cancellation-fee-${id}`)).toMatchObject({
    ...{ kind: EarningsEntryType.CANCELLATION_FEE, direction: "credit", amountCents: feeCents },
  });
  // Exactly one notice: he took the order himself, so he was not told of an assignment. The
  // customer, who cancelled himself, hears nothing of the cancellation.
  expect(noticesOf("user-emre", order)).toEqual(["order.cancelled"]);
  expect(noticesOf("user-jana", order)).not.toContain("order.cancelled");

  const unpaid = await marketplaceOrder("jana.hoffmann", "none");
  // The page is opened while the order is still alive and paid only after it was cancelled, as
  // with a forgotten browser tab.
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
  // The second of two cases. The first order was claimed by the carrier before it was cancelled,
  // this one is only offered to him.
  const { order: offered } = await orders("tobias.arndt").createInternalOrder({
    ...{ clientIntentId: "offered", pickup: cologne, dropoff: bonn, vehicleTypeId: "long-van" },
    pricing: { case: "noPrice", value: true },
  });
  await orders("tobias.arndt").assignInternalOrder({
    id: offered?.id,
    carrierOffer: { carrierOrganizationId: "org-lahn" },
  });
  await orders("tobias.arndt").cancelOrder({ id: offered?.id });
  // Someone with a claim still finds the order and learns that it is cancelled; for someone who
  // was merely offered it, the order is gone.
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
  // Read after booking but before reserving, so the difference at the end is due to this one
  // payment.
  const before = ledgerOf(platform.store, organizationId).balanceCents;
  // Opened before the balance is used, to show that a card payment already begun is refused once
  // the order is paid otherwise.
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
  // With 10,000 cents before and a fee of 1,500, the balance must end at 8,500 with nothing
  // pending. The reservation itself shrinks to the fee and is settled, rather than being joined by
  // a second entry.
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
  // Fourteen minutes after arrival is one too early; the further minute below reaches the free
  // quarter of an hour exactly, and that is enough.
  platform.clock.advance(14 * MINUTE_MS);
  await expect(emre.driverMarkOrderNoShow({ id })).rejects.toThrow("free waiting time");
  platform.clock.advance(MINUTE_MS);
  await emre.driverMarkOrderNoShow({ id, reason: "Nobody there" });
  // Half the fare, the same share that cancellationQuote takes with the driver at the pickup. Of
  // 1,001 cents, 500 are kept and 501 refunded, so no cent is lost to rounding.
  const keptCents = (fareTotal?.amountCents ?? 0n) / 2n;
  expect(platform.store.refunds.list(id)).toMatchObject([
    { amount: { amountCents: (fareTotal?.amountCents ?? 0n) - keptCents }, reason: "Nobody there" },
  ]);
  expect(stored({ id }).cancellation).toMatchObject({
    settlementAmount: { amountCents: keptCents },
    feeSettlementStatus: CancellationFeeSettlementStatus.SETTLED,
  });
});

// The waiting is the same in every case: 31 minutes at the pickup and 14 at the dropoff. After the
// free 15 minutes, 16 remain at the first stop, which is two begun blocks, and none at the second.
// Arriving 15 minutes early leaves 1 minute, so one block. Without consent to later charges, or
// with cash, nothing is added.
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
    // Moves the pickup in the stored order itself, so that the driver's arrival below is as early
    // as the case asks.
    stored(order).scheduledTime = new Date(platform.clock.now().getTime() + minutesEarly * MINUTE_MS).toISOString();
    const emre = orders("emre.yildiz");
    await emre.driverAcceptOrder({ id });
    // Index 0 is the pickup and 1 the dropoff; completing the last one delivers the order.
    for (const index of [0, 1]) {
      await emre.driverRecordWaypointEvent({ orderId: id, waypoint: { index }, kind: ARRIVED });
      // A quarter of an hour is free at each stop, then every quarter that has begun counts.
      platform.clock.advance((index === 0 ? 31 : 14) * MINUTE_MS);
      await emre.driverRecordWaypointEvent({ orderId: id, waypoint: { index }, kind: COMPLETED });
    }
    const waitingCents = blocks * (order.pricingSnapshot?.waitingTerms?.blockPriceCents ?? 0n);
    const done = stored(order);
    // Both blocks are in one extra, not one extra each. Zero blocks must leave no extra at all,
    // not one that costs nothing.
    expect(done.extras.map(({ extraId }) => extraId)).toEqual(blocks ? ["waiting-fee-1"] : []);
    expect(done.fareTotal?.amountCents).toBe((fareTotal?.amountCents ?? 0n) + waitingCents);
    // The settlement has to include the waiting, so it is compared with the fare after the
    // surcharge.
    expect(done.settlement?.summary?.grossCents).toBe(done.fareTotal?.amountCents);
    expect(noticesOf("user-jana", order)).toEqual(["order.driver_found", "order.delivered"]);
  },
);
