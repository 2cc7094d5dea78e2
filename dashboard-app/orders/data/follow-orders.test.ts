/*
 * Checks how live order events travel from the gateway to a screen: followed by topic, parsed from
 * JSON or bytes, and laid over an order that was read before. The following test runs against a
 * fake gateway on a fake clock and writes each callback into one list of short strings, so the
 * list shows both what was told and in which order. The other two tests call the parser and the
 * overlay directly.
 */
import { create, toBinary } from "@bufbuild/protobuf";
import { base64Encode } from "@bufbuild/protobuf/wire";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { createDashboardQueryClient, disconnectAllGateways, runResyncsForTopics, setGatewayLogger } from "#app/runtime";
import { FakeGateway } from "#app/runtime/testing";
import { buildOrderTopic } from "#sdk/gateway";
import { OrderStatus, PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import { OrderLiveUpdateSchema, OrderSchema, OrderTrackingStage } from "#sdk/gen/orders/v1/order_pb";
import { parseOrderGatewayEvent } from "../rules/order-live-event";
import { applyStreamOverlay } from "../rules/stream-overlay";
import { followOrders, type OrderStreamMemory } from "./follow-orders";
import { orderQueryKeys } from "./order-query-keys";

let gateway: FakeGateway;
let heard: string[];
const queryClient = createDashboardQueryClient();
/**
 * The same map goes into each subscription, which is how a later one knows what an earlier one
 * heard. It is not cleared between tests.
 */
const memory: OrderStreamMemory = new Map();
/**
 * The async form also lets pending promises settle between timers, which the session key needs.
 */
const later = (ms: number) => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => {
  setGatewayLogger(() => {});
  // From here on, timers fire only when a test moves the clock with later().
  vi.useFakeTimers();
  gateway = new FakeGateway();
  heard = [];
});

afterEach(() => {
  // The second subscription of the first test is not stopped there, so it has to end here.
  disconnectAllGateways();
  vi.useRealTimers();
});

const follow = () =>
  followOrders({
    orderIds: ["o1", "o2"],
    queryClient,
    memory,
    createGateway: () => ({
      url: "wss://gateway.example/ws",
      socketTransport: gateway.transport,
      getSessionKey: async () => "s1",
    }),
    organizationId: "fleet",
    orderOrganizationIds: { o2: " shop " },
    onConnected: () => heard.push("connected"),
    onListening: () => heard.push("listening"),
    // Reads as "o1 2>3" for a change from status 2 to 3, with "-" where no earlier event is known.
    onEvent: ({ orderId, status }, previous) => heard.push(`${orderId} ${previous?.status ?? "-"}>${status}`),
    onError: () => heard.push("error"),
    onResync: (ids) => heard.push(`resync ${ids}`),
  });

it("tells what is new about each order, once and in its order", async () => {
  const stop = follow();
  await later(200);
  // Taking the entries out with splice empties the list, so each check sees only what came since
  // the one before.
  expect(heard.splice(0)).toEqual(["connected", "connected", "listening"]);

  const first = buildOrderTopic("fleet", "o1");
  const report = (status: string, sequence: number, more = {}) =>
    gateway.publish(first, { data: { order_id: "o1", status, sequence, ...more } });
  // Sequence 4 arrives after 5 and is dropped as outdated. Sequence 6 changes only the speed, so
  // there is nothing to tell. Sequence 7 brings a new status and is heard as 2>3.
  report("ORDER_STATUS_ACCEPTED", 5);
  report("ORDER_STATUS_PENDING", 4);
  report("ORDER_STATUS_ACCEPTED", 6, { driver_speed_meters_per_second: 12 });
  report("ORDER_STATUS_IN_TRANSIT", 7);
  // Without an order id the event is ignored, although its topic belongs to o1.
  gateway.publish(first, { data: { status: "ORDER_STATUS_CANCELLED" } });
  // Field names in camel case, a numeric status and a sequence given as text are understood too.
  // The topic shows that the padded " shop " was trimmed and used instead of "fleet".
  gateway.publish(buildOrderTopic("shop", "o2"), { data: { orderId: "o2", status: 4, sequence: "1" } });
  await later(20);
  expect(heard.splice(0)).toEqual(["o1 ->2", "o1 2>3", "o2 ->4"]);

  // A gap on one order's topic reads that order anew, and no other.
  for (const id of ["o1", "o2"]) queryClient.setQueryData(orderQueryKeys.podInvites(id), []);
  await runResyncsForTopics([first], { reason: "resume-gap", topics: [{ topic: first }] });
  expect(heard.splice(0)).toEqual(["resync o1"]);
  const isStale = (id: string) => queryClient.getQueryState(orderQueryKeys.podInvites(id))?.isInvalidated;
  expect([isStale("o1"), isStale("o2")]).toEqual([true, false]);

  stop();
  // Published after the stop, so it must be neither heard nor remembered: otherwise the 3>4
  // further down would be old news.
  report("ORDER_STATUS_COMPLETED", 8);
  await later(20);
  expect(heard).toEqual([]);

  // What was heard stays known to the next subscription.
  follow();
  await later(20);
  // Sequence 6 is older than the 7 heard by the first subscription and is dropped, and 9 is
  // compared with the remembered status 3.
  report("ORDER_STATUS_ACCEPTED", 6);
  report("ORDER_STATUS_COMPLETED", 9);
  await later(20);
  expect(heard.filter((entry) => entry !== "connected")).toEqual(["o1 3>4"]);
});

it("reads events as JSON and as bytes", () => {
  // The sequence is 2^53 + 1, which a JavaScript number cannot hold, so it has to stay a bigint
  // all the way. The distance is left out and has to come back as null, not 0.
  const update = create(OrderLiveUpdateSchema, {
    orderId: "o1",
    orderRevision: "7",
    status: OrderStatus.IN_TRANSIT,
    trackingStage: OrderTrackingStage.EN_ROUTE,
    paymentStatus: PaymentStatus.REQUIRES_ACTION,
    etaMinutes: 12,
    driverLocation: { latitude: 50.9, longitude: 6.9 },
    driverLocationRecordedAt: timestampFromDate(new Date("2026-05-04T08:00:00Z")),
    routeProgress: { nextWaypoint: { index: 0 } },
    sequence: 9007199254740993n,
  });
  const event = parseOrderGatewayEvent({ data_base64: base64Encode(toBinary(OrderLiveUpdateSchema, update)) });
  expect(event).toMatchObject({
    revision: "7",
    status: OrderStatus.IN_TRANSIT,
    trackingStage: OrderTrackingStage.EN_ROUTE,
    payment: { status: PaymentStatus.REQUIRES_ACTION },
    etaMinutes: 12,
    distanceMeters: null,
    driverLocation: { latitude: 50.9, longitude: 6.9 },
    sequence: 9007199254740993n,
  });
  // Compared as moments, so the exact text format of the time is free. A missing time gives NaN
  // and fails.
  expect(Date.parse(event?.driverLocationUpdatedAt ?? "")).toBe(Date.parse("2026-05-04T08:00Z"));
  const unreadable = [
    null,
    { data: "" },
    { data: "no message" },
    { data: { orderId: " " } },
    { data: { orderId: "o1", etaMinutes: -1 } },
  ];
  // A blank order id or a negative ETA makes the whole event unreadable, not just that field.
  expect(unreadable.map(parseOrderGatewayEvent)).toEqual(unreadable.map(() => undefined));
});

it("lays live data over an order of a list", () => {
  const order = create(OrderSchema, {
    status: OrderStatus.ACCEPTED,
    trackingStage: OrderTrackingStage.DRIVER_ASSIGNED,
  });
  const { UNSPECIFIED, EN_ROUTE, DRIVER_ASSIGNED } = OrderTrackingStage;
  // Without live data the very same object comes back, not a copy.
  expect(applyStreamOverlay(order, undefined)).toBe(order);
  expect(
    applyStreamOverlay(order, { status: OrderStatus.IN_TRANSIT, trackingStage: EN_ROUTE, etaMinutes: 4 }),
  ).toMatchObject({ status: OrderStatus.IN_TRANSIT, trackingStage: EN_ROUTE, etaMinutes: 4 });
  // An unspecified status or stage says nothing and leaves the order's own value in place.
  expect(
    applyStreamOverlay(order, { status: OrderStatus.UNSPECIFIED, trackingStage: UNSPECIFIED, etaMinutes: null }),
  ).toMatchObject({ status: OrderStatus.ACCEPTED, trackingStage: DRIVER_ASSIGNED, etaMinutes: null });

  const readAnew = {
    ...order,
    status: OrderStatus.COMPLETED,
    updatedAt: timestampFromDate(new Date("2026-05-04T09:00Z")),
  };
  const report = { status: OrderStatus.IN_TRANSIT, trackingStage: EN_ROUTE, etaMinutes: 4 };
  // The order was read at 09:00. A report from 08:59 is older and must not turn it back from
  // completed, while one from the same moment still wins.
  const statusAfter = (updatedAt: string) => applyStreamOverlay(readAnew, { ...report, updatedAt }).status;
  expect(statusAfter("2026-05-04T08:59:00Z")).toBe(OrderStatus.COMPLETED);
  expect(statusAfter("2026-05-04T09:00:00Z")).toBe(OrderStatus.IN_TRANSIT);
});
