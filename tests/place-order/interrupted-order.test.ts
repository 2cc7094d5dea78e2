import { createClient, type Transport } from "@connectrpc/connect";
import { afterAll, beforeAll, beforeEach, expect, it } from "vitest";
import {
  abandonOrder,
  buildCreateOrderRequest,
  createOrderRequestText,
  newCreateOrderIntentId,
  newPlaceOrderForm,
  type OrderDraft,
  type ReviewedOrder,
  type SubmissionServices,
  submissionFailure,
  submitOrder,
} from "#app/order-creation";
import { type Platform, startPlatform, transportFor } from "#platform";
import { OrderStatus, PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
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
  platform.store.values.set("payments/cards-inside", true);
  const orders = createClient(OrderService, transport);
  const payments = createClient(PaymentService, transport);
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
    cancelOrder: async (id) => void (await orders.cancelOrder({ id })),
    beginPayment: ({ orderId, quoteId }) => payments.createPaymentIntent({ orderId, quoteId }),
    reserveBalance: async () => {},
    cardForm: () => ({ submit: async () => {}, confirm: () => card(), handleNextAction: () => card() }),
  };
  card = async () => {
    const [payment] = platform.store.payments.list().slice(-1);
    await fetch(`${platform.origin}/pay/${payment?.paymentIntentId}`, {
      method: "POST",
      body: new URLSearchParams({ action: "pay" }),
    });
    return { status: "requires_capture" };
  };
});

const place = (id: string, latitude: number) => ({ id, address: `Lindenallee ${id}, Köln`, latitude, longitude: 7 });

/** A draft as its user reviews it now, at a price that was just asked for. */
async function reviewed(createIntentId: string, change: Partial<OrderDraft> = {}): Promise<ReviewedOrder> {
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

it("goes on with the same order after a lost answer, though its price was asked for anew", async () => {
  const created = newOrders(platform);
  const intent = newCreateOrderIntentId();
  platform.faults.add({ path: CREATE_ORDER, times: 1, drop: "after" });
  await expect(submitOrder(await reviewed(intent), services)).rejects.toThrow();
  expect(await submitOrder(await reviewed(intent), services)).toMatchObject({ kind: "done" });
  expect(created().map(({ payment }) => payment?.status)).toEqual([PaymentStatus.SUCCEEDED]);
});

it("never charges for the order that was begun before its user corrected it", async () => {
  const created = newOrders(platform);
  const intent = newCreateOrderIntentId();
  platform.faults.add({ path: CREATE_ORDER, times: 1, drop: "after" });
  await expect(submitOrder(await reviewed(intent), services)).rejects.toThrow();

  const correction = { driverNotes: "Ring at the gate" };
  expect(await submitOrder(await reviewed(intent, correction), services)).toEqual({ kind: "superseded" });
  expect(created().map(({ status }) => status)).toEqual([OrderStatus.CANCELLED]);
  const next = newCreateOrderIntentId();
  expect(await submitOrder(await reviewed(next, correction), services)).toMatchObject({ kind: "done" });
  expect(created().map(({ notes }) => notes)).toEqual(["", "Ring at the gate"]);
});

it("takes back the order that was begun before its user had it repeat", async () => {
  const created = newOrders(platform);
  const order = await reviewed(newCreateOrderIntentId());
  platform.faults.add({ path: CREATE_ORDER, times: 1, drop: "after" });
  await expect(submitOrder(order, services)).rejects.toThrow();
  expect(await abandonOrder(order.identity, services)).toBe(true);
  expect(created().map(({ status }) => status)).toEqual([OrderStatus.CANCELLED]);
  expect(await abandonOrder(order.identity, services)).toBe(false);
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
  card = async () => ({ status: answer });
  const failed = await submitOrder(await reviewed(newCreateOrderIntentId()), services).catch((error) => error);
  expect(submissionFailure(failed, { isInternal: false })).toEqual({ text: { key: textKey }, followUp });
  expect(created().map((order) => order.status)).toEqual([status]);
});
