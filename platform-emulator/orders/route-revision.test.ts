/*
 * Drives route changes and priority fees through a running platform, as customer, driver and
 * dispatcher, and checks where the money ends up. The usual path is an order from paidOrder, a new
 * dropoff through moveTo, the returned confirm, and act in place of a person on the payment page;
 * the order is then read again and compared through stateOf. All tests share one platform and its
 * store, so most create an order of their own and compare sums with that order's first price.
 */
import { ConnectError, createClient, type Transport } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import { type Order, OrderChangeState, OrderService, WaypointEventKind } from "#sdk/gen/orders/v1/order_pb";
import { TourService } from "#sdk/gen/orders/v1/tour_pb";
import { PaymentService } from "#sdk/gen/payments/v1/checkout_pb";
import { LedgerOperation, WalletService } from "#sdk/gen/payments/v1/wallet_pb";
import { type Platform, startPlatform, transportFor } from "../index";
import { ledgerOf } from "../payments/ledger";

let platform: Platform;
let jana: Transport;
let emre: Transport;

// Started once for all tests; the thirty seconds cover the start and both transports.
beforeAll(async () => {
  platform = await startPlatform();
  jana = await transportFor(platform, "jana.hoffmann@trovela.example");
  emre = await transportFor(platform, "emre.yildiz@trovela.example");
}, 30_000);
afterAll(() => platform.stop());

const cologne = { address: "Industriestraße 14, 50735 Köln", latitude: 50.973, longitude: 6.962 };
const bonn = { address: "Bornheimer Straße 180, 53119 Bonn", latitude: 50.738, longitude: 7.083 };
/**
 * So much farther than Bonn that a move there raises the price by more than 10,000 cents, which
 * one of the tests expects.
 */
const munich = { address: "Lindwurmstraße 88, 80337 München", latitude: 48.127, longitude: 11.552 };

/**
 * Posts what the buttons of the payment page would send, so no browser is needed.
 */
const act = (checkoutUrl: string, action: "pay" | "cancel") =>
  fetch(checkoutUrl, { method: "POST", body: new URLSearchParams({ action }) });

async function paidOrder(paymentMethod: "stripe" | "ledger"): Promise<Order> {
  const orders = createClient(OrderService, jana);
  const route = { pickup: cologne, dropoff: bonn, vehicleTypeId: "long-van" };
  const { quoteId } = await orders.estimateOrderPrice(route);
  const { order } = await orders.createOrder({ ...route, quoteId, paymentMethod, clientIntentId: crypto.randomUUID() });
  const orderId = order?.id;
  // A ledger order reserves its price from the balance, whereas the other kind is paid on a
  // checkout page.
  if (paymentMethod === "ledger") {
    await createClient(WalletService, jana).recordLedgerPayment({ orderId, action: LedgerOperation.RESERVE });
  } else {
    const payment = { orderId, acceptsHostedCheckout: true };
    await act((await createClient(PaymentService, jana).createPaymentIntent(payment)).checkoutUrl, "pay");
  }
  // Read again, because the order that createOrder returned dates from before the payment.
  return read(orderId);
}

const read = async (id = "") => (await createClient(OrderService, jana).getOrder({ id })).order as Order;

/** Jana has the goods brought elsewhere. Answers what the order says now, and by how much the price would rise. */
async function moveTo(dropoff: typeof munich, { id, etag }: Order) {
  const orders = createClient(OrderService, jana);
  // Preview and application get the same places and etag, as applying compares its price with the
  // previewed one.
  const revision = { orderId: id, etag, pickup: cologne, dropoff };
  const { preview } = await orders.previewOrderRouteRevision(revision);
  const { order } = await orders.applyOrderRouteRevision({ ...revision, previewId: preview?.previewId });
  // Handed back uncalled: a change that costs nothing more has nothing to confirm, and some tests
  // confirm the same change several times.
  const confirm = (decline = false) =>
    orders.confirmOrderChange({
      ...{ orderId: id, changeRequestId: order?.pendingChange?.id, decline },
      paymentReturnUrl: "https://dashboard.example/orders",
    });
  return { order: order as Order, delta: preview?.fareDelta?.amountCents ?? 0n, confirm };
}

it.each([
  { person: "jana.hoffmann", paid: "is paid", isOwed: true },
  { person: "karsten.bergmann", paid: "is invoiced monthly", isOwed: false },
])("asks for the difference at once only where an order $paid", async ({ person, isOwed }) => {
  const orders = createClient(OrderService, await transportFor(platform, `${person}@trovela.example`));
  const isInvoiced = ({ status, billingMode }: Order) =>
    status === OrderStatus.PENDING && billingMode === "monthly_invoice";
  // The paid order is made for the test, while the invoiced one is picked from those the store
  // already holds.
  const order = isOwed ? await paidOrder("stripe") : platform.store.orders.list("org-bergmann").find(isInvoiced);
  const { id: orderId, etag, pickup } = order ?? {};
  const { preview } = await orders.previewOrderRouteRevision({ orderId, etag, pickup, dropoff: munich });
  // The price rises in both rows, so the different answers below come from the way of payment
  // alone.
  expect(preview?.fareDelta?.amountCents).toBeGreaterThan(0n);
  expect(preview?.paymentAdjustmentRequired).toBe(isOwed);
});

const refundsOf = async ({ id: orderId }: Order) =>
  (await createClient(PaymentService, jana).listRefunds({ orderId })).refunds.map(({ amount }) => amount?.amountCents);

/**
 * Turns whatever was caught into the machine-readable reason. If a call succeeds unexpectedly, its
 * response carries no such detail and the comparison fails on undefined.
 */
const reasonOf = (refusal: unknown) => ConnectError.from(refusal).findDetails(ErrorInfoSchema)[0]?.reason;

/**
 * The three things a change touches, put together so that a half-applied change shows up: a new
 * place with the old price, for instance.
 */
const stateOf = ({ dropoff, fareTotal, pendingChange }: Order) => ({
  to: dropoff?.address,
  cents: fareTotal?.amountCents,
  state: pendingChange?.state,
});

it("moves a paid delivery only once the difference is paid", async () => {
  const before = await paidOrder("stripe");
  const cents = before.fareTotal?.amountCents ?? 0n;
  const { order, delta, confirm } = await moveTo(munich, before);
  expect(delta).toBeGreaterThan(10_000n);
  // While the difference is unpaid, the order keeps both its old place and its old price.
  const waiting = { to: bonn.address, cents, state: OrderChangeState.AWAITING_CUSTOMER };
  expect(stateOf(order)).toEqual(waiting);

  const first = await confirm();
  expect(first.paymentAction?.amount?.amountCents).toBe(delta);
  // Giving up on the payment page must not end the change: the next confirm offers a page for the
  // same request.
  await act(first.paymentAction?.checkoutUrl ?? "", "cancel");
  const second = await confirm();
  expect(stateOf(await read(order.id))).toEqual(waiting);
  // Whoever pays and never comes back has paid for something, too.
  await act(second.paymentAction?.checkoutUrl ?? "", "pay");
  const applied = { to: munich.address, cents: cents + delta, state: OrderChangeState.APPLIED };
  // The payment alone has applied the change, without another confirm.
  expect(stateOf(await read(order.id))).toEqual(applied);
  // Confirming once more reports the applied state and must not add the difference a second time.
  expect((await confirm()).changeRequest?.state).toBe(OrderChangeState.APPLIED);
  expect(stateOf(await read(order.id))).toEqual(applied);
  // And whoever thinks better of it gets his money back.
  const { order: back } = await moveTo(bonn, await read(order.id));
  expect(stateOf(back)).toMatchObject({ to: bonn.address, cents });
  // One refund, of exactly the difference paid before; the first, cancelled page leaves no trace
  // here.
  expect(await refundsOf(order)).toEqual([delta]);
});

it("gives the difference back when the driver was faster", async () => {
  const before = await paidOrder("stripe");
  const { order, delta, confirm } = await moveTo(munich, before);
  // The payment is opened before the driver sets off but paid only after he has arrived, which
  // makes it come too late.
  const { paymentAction } = await confirm();
  const driver = createClient(OrderService, emre);
  await driver.driverAcceptOrder({ id: order.id });
  const { ARRIVED, COMPLETED } = WaypointEventKind;
  // Arriving at index 1, the dropoff, locks the whole route, so the waiting change can no longer
  // be applied.
  for (const [index, kind] of [[0, ARRIVED] as const, [0, COMPLETED] as const, [1, ARRIVED] as const]) {
    await driver.driverRecordWaypointEvent({ orderId: order.id, waypoint: { index }, kind });
  }
  // The driver isn't shown a change that waits for the customer's money.
  expect((await driver.getOrder({ id: order.id })).order?.pendingChange).toBeUndefined();
  await act(paymentAction?.checkoutUrl ?? "", "pay");
  // Place and price are as before the change; only its state tells that money came and went back.
  expect(stateOf(await read(order.id))).toEqual({ ...stateOf(before), state: OrderChangeState.REFUNDED });
  expect(await refundsOf(order)).toEqual([delta]);
});

it.each([
  { when: "while the search goes on", paymentState: "applied", raisedCents: 500n, refunds: [] },
  { when: "after a driver has taken the order", paymentState: "refunded", raisedCents: 0n, refunds: [500n] },
])("has a priority fee $paymentState that is paid $when, whoever still looks", async (row) => {
  const before = await paidOrder("stripe");
  const fee = {
    id: before.id,
    amountCents: 500n,
    paymentOperationId: "fee",
    paymentReturnUrl: "https://dashboard.example/",
  };
  const { paymentAction } = await createClient(OrderService, jana).addPriorityFee(fee);
  // The row that expects a refund is the one in which a driver takes the order before the fee is
  // paid.
  if (row.refunds.length > 0) await createClient(OrderService, emre).driverAcceptOrder({ id: before.id });
  // The same page is paid twice, yet the fare may rise, or the refund be made, only once.
  for (const _ of ["once", "twice"]) await act(paymentAction?.checkoutUrl ?? "", "pay");

  const { fareTotal } = await read(before.id);
  expect(fareTotal?.amountCents).toBe((before.fareTotal?.amountCents ?? 0n) + row.raisedCents);
  expect(await refundsOf(before)).toEqual(row.refunds);
  // The same request with the same operation id reports what became of the first fee and doesn't
  // ask for another.
  expect((await createClient(OrderService, jana).addPriorityFee(fee)).paymentState).toBe(row.paymentState);
});

it("takes no more money for a change whose order is cancelled", async () => {
  const { order, confirm } = await moveTo(munich, await paidOrder("stripe"));
  const { paymentAction } = await confirm();
  // The payment page is already open at this point, so it has to notice the cancellation by
  // itself.
  await createClient(OrderService, jana).cancelOrder({ id: order.id });
  const page = await act(paymentAction?.checkoutUrl ?? "", "pay");
  expect(await page.text()).toContain("Payment cancelled");
  expect(stateOf(await read(order.id)).state).toBe(OrderChangeState.EXPIRED);
});

it("takes the difference from the balance that pays the order, as far as it suffices", async () => {
  // This is the ledger's own object, not a copy: setting its fields changes the balance, and later
  // reads show what the platform booked.
  const totals = ledgerOf(platform.store, "org-hoffmann");
  // Enough for the first price but not for the difference as well.
  totals.availableCents = totals.balanceCents = 20_000n;
  const before = await paidOrder("ledger");
  const { order, delta, confirm } = await moveTo(munich, before);
  // The refusal leaves the change waiting, so the same confirm succeeds below once the balance is
  // higher.
  expect(reasonOf(await confirm().catch((reason) => reason))).toBe("LEDGER_BALANCE_INSUFFICIENT");
  expect(stateOf(await read(order.id))).toMatchObject({ to: bonn.address, cents: before.fareTotal?.amountCents });

  totals.availableCents = totals.balanceCents = 200_000n;
  expect((await confirm()).changeRequest?.state).toBe(OrderChangeState.APPLIED);
  const total = (before.fareTotal?.amountCents ?? 0n) + delta;
  expect(stateOf(await read(order.id))).toMatchObject({ to: munich.address, cents: total });
  // The reservation covers the whole new price, not just the difference.
  expect(totals.pendingCents).toBe(total);
  await moveTo(bonn, await read(order.id));
  // Moving back shrinks the reservation to the first price; with a balance nothing has to be
  // refunded.
  expect(totals.pendingCents).toBe(before.fareTotal?.amountCents);
});

it("leaves each stop its company when the route grows, and keeps the route once it is on a tour", async () => {
  const dispatcher = await transportFor(platform, "tobias.arndt@trovela.example");
  const orders = createClient(OrderService, dispatcher);
  // Index 1 is the dropoff while the route has two stops.
  const company = { waypointIndex: 1, crmAccountDisplayName: "Druckhaus Wellbrock" };
  const { order } = await orders.createInternalOrder({
    ...{ clientIntentId: "companies", pickup: cologne, dropoff: bonn, vehicleTypeId: "long-van" },
    crmContext: { stopContexts: [company] },
    pricing: { case: "noPrice", value: true },
  });
  const longer = { orderId: order?.id, pickup: cologne, stops: [munich], dropoff: bonn };
  const { preview } = await orders.previewOrderRouteRevision({ ...longer, etag: order?.etag });
  const change = { ...longer, etag: order?.etag, previewId: preview?.previewId };
  const { order: changed } = await orders.applyOrderRouteRevision(change);
  // Munich now stands at index 1, so the company has moved with Bonn to 2 and not stayed with the
  // number.
  expect(changed?.crmContext?.stopContexts).toMatchObject([{ ...company, waypointIndex: 2 }]);

  const tours = createClient(TourService, dispatcher);
  const { tour } = await tours.createTour({ planningDate: { year: 2040, month: 5, day: 4 } });
  await tours.addTourStops({ id: tour?.id, etag: tour?.etag, orderIds: [order?.id ?? ""] });
  // Taking a stop out changes the places, which a planned tour forbids.
  const shorter = orders.previewOrderRouteRevision({ ...longer, stops: [] });
  expect(reasonOf(await shorter.catch((reason) => reason))).toBe("ORDER_ROUTE_LOCKED_BY_TOUR");
  // An unchanged route still passes on a tour.
  expect((await orders.previewOrderRouteRevision(longer)).preview?.routeChanged).toBe(false);
});
