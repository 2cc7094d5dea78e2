/*
 * Checks what pressing the order button means when an earlier press has already got somewhere.
 * Each test reviews a draft under an intent id, brings it to a chosen state, and then submits,
 * resumes, replaces or looks it up again, comparing the outcome with the orders on the platform.
 * The services given to the submission code are real calls to that platform, apart from an
 * in-memory storage, a scripted card form and an empty balance step. The platform is shared by the
 * whole file, while storage, card and the payment setting are renewed before each test. Several
 * helpers take the last entry of a list for the newest, so the steps must run one after another.
 */
import { createClient, type Transport } from "@connectrpc/connect";
import { afterAll, beforeAll, beforeEach, expect, it } from "vitest";
import {
  buildCreateOrderRequest,
  createOrderRequestText,
  newCreateOrderIntentId,
  newPlaceOrderForm,
  type OrderDraft,
} from "#app/order-creation";
import {
  findPlacedOrder,
  type ReviewedOrder,
  replaceOrder,
  resumeOrder,
  type SubmissionServices,
  submissionFailure,
  submitOrder,
} from "#app/order-creation/payment";
import { type Platform, startPlatform, transportFor } from "#platform";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";
import { PaymentService } from "#sdk/gen/payments/v1/checkout_pb";
import { newOrders } from "./new-orders";

const CREATE_ORDER = "/orders.v1.OrderService/CreateOrder";
const payByCard = {
  billingMode: "pay_per_order",
  draftPaymentMethod: "stripe",
  createPaymentMethod: "stripe",
  quotePaymentMethod: "card",
  choice: "online",
  requiresOnlinePayment: true,
} as const;

let platform: Platform;
let transport: Transport;
let services: SubmissionServices;
/** What the payer's card answers. */
let card: () => Promise<{ status: string }>;

beforeAll(async () => {
  platform = await startPlatform();
  transport = await transportFor(platform, "jana.hoffmann@trovela.example");
});
afterAll(() => platform.stop());

beforeEach(() => {
  // Set anew each time, because some tests switch it off and the platform outlives them.
  platform.store.values.set("payments/cards-inside", true);
  const orders = createClient(OrderService, transport);
  const payments = createClient(PaymentService, transport);
  // Lives for one test: successive presses within it share what was noted, and the next test
  // starts with nothing.
  const records = new Map<string, string>();
  services = {
    storage: {
      getItem: (key) => records.get(key) ?? null,
      setItem: (key, value) => records.set(key, value),
      removeItem: (key) => records.delete(key),
    },
    returnUrl: "https://dashboard.trovela.example/en",
    createOrder: async (request) => (await orders.createOrder(request)).order,
    createInternalOrder: (request) => orders.createInternalOrder(request),
    readOrder: async (id) => (await orders.getOrder({ id })).order,
    cancelOrder: async (id) => void (await orders.cancelOrder({ id })),
    // A payment that cannot be read becomes undefined, so the submission code sees no payment and
    // not an error.
    readPayment: (orderId) => payments.resumeOrderCheckout({ orderId }).catch(() => undefined),
    beginPayment: ({ orderId, quoteId }) =>
      payments.createPaymentIntent({ orderId, quoteId, acceptsHostedCheckout: true }),
    reserveBalance: async () => {},
    // The card is looked up when the form is used, so a test can still replace it after the
    // services have been built.
    cardForm: () => ({ submit: async () => {}, confirm: () => card(), handleNextAction: () => card() }),
  };
  // By default the payer pays on the provider's side first, and the form then reports that the
  // amount is ready to be captured.
  card = async () => {
    await payLatest();
    return { status: "requires_capture" };
  };
});

/** Pays on the provider's side. */
async function payLatest(): Promise<void> {
  // Takes the last payment in the list, so the one that is meant must be the latest begun.
  const [payment] = platform.store.payments.list().slice(-1);
  const body = new URLSearchParams({ action: "pay" });
  await fetch(`${platform.origin}/pay/${payment?.paymentIntentId}`, { method: "POST", body });
}

const place = (id: string, latitude: number) => ({ id, address: `Lindenallee ${id}, Köln`, latitude, longitude: 7 });

/** A draft as its user reviews it now, at a price that was just asked for. */
async function reviewed(createIntentId: string, change: Partial<OrderDraft> = {}): Promise<ReviewedOrder> {
  // The changes are spread last and win over the defaults. The price request and the request text
  // are both built from the finished draft, so they agree on its stops and vehicle.
  const draft: OrderDraft = {
    createIntentId,
    stops: [
      { ...place("1", 50.93), type: "pickup" },
      { ...place("2", 51.03), type: "dropoff" },
    ],
    vehicleTypeId: "long-van",
    scheduledAt: "2030-01-01T10:00:00.000Z",
    contact: { name: "Jana Hoffmann", phone: "" },
    extras: newPlaceOrderForm(new Date()).extras,
    ...change,
  };
  const [pickup, dropoff] = draft.stops as { address: string; latitude: number; longitude: number }[];
  const { vehicleTypeId } = draft;
  // Each review asks for a price again, so two reviews under one intent id share the id but rest
  // on separate price requests.
  const { quoteId, fareTotalCents, currency } = await createClient(OrderService, transport).estimateOrderPrice({
    pickup,
    dropoff,
    vehicleTypeId: vehicleTypeId ?? "",
  });
  const terms = { organizationId: "", quoteId, payment: payByCard, currency, locale: "en" };
  return {
    identity: { clientIntentId: createIntentId, methodName: "CreateOrder", scope: "u:jana|o:hoffmann" },
    requestJson: createOrderRequestText(buildCreateOrderRequest(draft, terms)),
    submissionPlan: {
      reviewedQuoteId: quoteId,
      reviewedFareCents: Number(fareTotalCents),
      reviewedCurrency: currency,
      tipAmountCents: 0,
      billingMode: "pay_per_order",
      paymentMethod: "stripe",
    },
    destinationOf: (orderId) => `/en/orders?orderId=${orderId}`,
  };
}

/** How far an order has come before its user presses once more. */
const begun = {
  // The platform creates the order and only its answer is dropped, so the form sees a failure
  // while an order exists.
  async "whose answer was lost"(order: ReviewedOrder) {
    platform.faults.add({ path: CREATE_ORDER, times: 1, drop: "after" });
    await expect(submitOrder(order, services)).rejects.toThrow();
  },
  async "that waits on the payment page"(order: ReviewedOrder) {
    // The setting stays off for the rest of the test, so a later press also meets the hosted
    // payment page.
    platform.store.values.set("payments/cards-inside", false);
    expect(await submitOrder(order, services)).toMatchObject({ kind: "hosted" });
  },
  // The payment goes straight to the provider and no service is told, so the next press has to
  // find it out.
  async "that was paid behind the form's back"(order: ReviewedOrder) {
    await begun["that waits on the payment page"](order);
    await payLatest();
  },
  async "that is placed"(order: ReviewedOrder) {
    expect(await submitOrder(order, services)).toMatchObject({ kind: "done" });
  },
  async "that was placed and cancelled"(order: ReviewedOrder) {
    await begun["that is placed"](order);
    const [latest] = platform.store.orders.list().slice(-1);
    await services.cancelOrder(latest?.id ?? "");
  },
};

/**
 * Under an unchanged intent id, these notes turn the second press into one for a different order.
 */
const OTHER_GOODS = { driverNotes: "Ring at the gate" };
const { PENDING, CANCELLED } = OrderStatus;
/**
 * isCancelled tells whether this very press cancelled the order. One that had been cancelled
 * earlier also gives "superseded", but with false.
 */
const cancelledNow = { kind: "superseded", isCancelled: true };

// For each state, "same" is the outcome of pressing again with an unchanged draft and "another"
// that with other notes. "left" is the status in which the second case leaves the first order:
// cancelled if it was unpaid, pending if it was paid.
it.each<{ state: keyof typeof begun; same: object; another: object; left: OrderStatus }>([
  { state: "whose answer was lost", same: { kind: "done" }, another: cancelledNow, left: CANCELLED },
  { state: "that waits on the payment page", same: { kind: "hosted" }, another: cancelledNow, left: CANCELLED },
  {
    state: "that was paid behind the form's back",
    same: { kind: "done" },
    another: { kind: "placed", isSame: false },
    left: PENDING,
  },
  {
    state: "that is placed",
    same: { kind: "placed", isSame: true },
    another: { kind: "placed", isSame: false },
    left: PENDING,
  },
  {
    state: "that was placed and cancelled",
    same: { kind: "superseded", isCancelled: false },
    another: { kind: "superseded", isCancelled: false },
    left: CANCELLED,
  },
])("knows what a press means for an order $state", async ({ state, same, another, left }) => {
  // Taken before the first press, so that the orders of this attempt are counted and not those of
  // earlier tests.
  const created = newOrders(platform);
  const intent = newCreateOrderIntentId();
  await begun[state](await reviewed(intent));
  // The price was asked for anew.
  expect(await submitOrder(await reviewed(intent), services)).toMatchObject(same);
  expect(created()).toHaveLength(1);

  const createdNext = newOrders(platform);
  const next = newCreateOrderIntentId();
  await begun[state](await reviewed(next));
  expect(await submitOrder(await reviewed(next, OTHER_GOODS), services)).toMatchObject(another);
  // A single order with empty notes shows that the changed press neither created a second order
  // nor wrote its notes into the first.
  expect(createdNext().map(({ status, notes }) => [status, notes])).toEqual([[left, ""]]);
});

it.each<{ state: keyof typeof begun; found: boolean }>([
  { state: "whose answer was lost", found: false },
  { state: "that waits on the payment page", found: false },
  { state: "that was paid behind the form's back", found: true },
  { state: "that was placed and cancelled", found: false },
])("looks up an order $state", async ({ state, found }) => {
  const order = await reviewed(newCreateOrderIntentId());
  await begun[state](order);
  const lookup = {
    ...services,
    // The time in the first argument is ignored; the predicate alone picks from the orders that
    // the service lists.
    findOrderSince: async (_: number, isIt: (order: Order) => boolean) =>
      (await createClient(OrderService, transport).listOrders({})).orders.find(isIt),
  };
  expect((await findPlacedOrder(order, lookup)) !== undefined).toBe(found);
  if (state !== "whose answer was lost") return;
  // Once it is paid, its price tells it from the others.
  const [latest] = platform.store.orders.list().slice(-1);
  // The lost answer kept the form from beginning a payment, so one is begun here by hand for
  // payLatest to find.
  await createClient(PaymentService, transport).createPaymentIntent({ orderId: latest?.id ?? "" });
  await payLatest();
  expect(await findPlacedOrder(order, lookup)).toMatchObject({ orderId: latest?.id });
});

it("never cancels a paid order for a price that has changed since", async () => {
  const created = newOrders(platform);
  const intent = newCreateOrderIntentId();
  const order = await reviewed(intent);
  await begun["that was paid behind the form's back"](order);
  // One cent more in the plan, with the request text untouched, imitates a price that has moved. A
  // paid order must still count as the same one and stay pending.
  const submissionPlan = { ...order.submissionPlan, reviewedFareCents: order.submissionPlan.reviewedFareCents + 1 };
  expect(await submitOrder({ ...order, submissionPlan }, services)).toMatchObject({ kind: "placed", isSame: true });
  expect(created().map(({ status }) => status)).toEqual([PENDING]);
});

it("cancels an unpaid order whose payer has chosen another way to pay online", async () => {
  // The way to pay is changed in the plan alone; intent id and request text do not depend on it.
  const by = (order: ReviewedOrder, checkoutMethod: string) => ({
    ...order,
    submissionPlan: { ...order.submissionPlan, checkoutMethod },
  });
  const intent = newCreateOrderIntentId();
  await begun["that waits on the payment page"](by(await reviewed(intent), "paypal"));
  expect(await submitOrder(by(await reviewed(intent), "paypal"), services)).toMatchObject({ kind: "hosted" });
  expect(await submitOrder(by(await reviewed(intent), "klarna"), services)).toEqual(cancelledNow);
});

it("goes on with the noted order when its payer comes back", async () => {
  // Resuming receives nothing but the identity, so everything else must come from what the first
  // press left in storage.
  const { identity, ...order } = await reviewed(newCreateOrderIntentId());
  await begun["that waits on the payment page"]({ identity, ...order });
  expect(await resumeOrder(identity, services)).toMatchObject({ kind: "hosted" });
  await payLatest();
  expect(await resumeOrder(identity, services)).toMatchObject({ kind: "done" });
});

it("takes a pickup as soon as possible for the same one later on", async () => {
  const created = newOrders(platform);
  const intent = newCreateOrderIntentId();
  // Both presses share one intent id and differ in the pickup time. The first is made at 09:40 for
  // 10:00, the second at 10:20 for 10:30, when the earlier time has passed. The paid order must be
  // taken up and no second one created.
  const soonest = (time: string) => reviewed(intent, { scheduledAt: `2030-01-01T${time}:00.000Z` });
  platform.store.values.set("payments/cards-inside", false);
  await submitOrder(await soonest("10:00"), services, new Date("2030-01-01T09:40:00Z"));
  await payLatest();
  const later = new Date("2030-01-01T10:20:00Z");
  expect(await submitOrder(await soonest("10:30"), services, later)).toMatchObject({ kind: "done" });
  expect(created().map(({ status }) => status)).toEqual([PENDING]);
});

it("makes way for a series only where the order does not stand", async () => {
  const begunOrder = await reviewed(newCreateOrderIntentId());
  // Nothing has been submitted under this intent id yet, so there is nothing to replace and the
  // answer is undefined.
  expect(await replaceOrder(begunOrder, services)).toBeUndefined();
  await begun["whose answer was lost"](begunOrder);
  expect(await replaceOrder(begunOrder, services)).toEqual(cancelledNow);

  const placedOrder = await reviewed(newCreateOrderIntentId());
  await begun["that is placed"](placedOrder);
  expect(await replaceOrder(placedOrder, services)).toMatchObject({ kind: "placed", isSame: false });
});

it.each([
  {
    name: "still processing",
    answer: "processing",
    textKey: "paymentProcessing",
    followUp: "keep",
    status: OrderStatus.PENDING,
  },
  {
    name: "cancelled",
    answer: "canceled",
    textKey: "paymentCanceled",
    followUp: "rotateAndRequote",
    status: OrderStatus.CANCELLED,
  },
  { name: "unclear", answer: "", textKey: "paymentStatusUnavailable", followUp: "keep", status: OrderStatus.PENDING },
])("knows what becomes of an order whose payment is $name", async ({ answer, textKey, followUp, status }) => {
  const created = newOrders(platform);
  // Unlike the default card, this one pays nothing and merely reports a status. An empty status
  // belongs to no known outcome, and like "processing" it must keep the order; "canceled" cancels
  // it and asks for a new price.
  card = async () => ({ status: answer });
  // The rejection is turned into a value, so that submissionFailure can translate it into a text
  // key and a follow-up.
  const failed = await submitOrder(await reviewed(newCreateOrderIntentId()), services).catch((error) => error);
  expect(submissionFailure(failed, { isInternal: false })).toEqual({ text: { key: textKey }, followUp });
  expect(created().map((order) => order.status)).toEqual([status]);
});
