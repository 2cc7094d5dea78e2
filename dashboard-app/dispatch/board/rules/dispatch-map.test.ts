/*
 * Checks the map rules through their public functions: which markers appear, whose route is drawn,
 * who stays when the map is full, and how far the view zooms. Small builders make drivers, orders
 * and a tour whose latitudes tell them apart, and a helper reduces the built payload to what the
 * tests compare.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { LocationSchema, OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import { createSelectionIdAllocator } from "#web-maps/frame";
import { buildDispatchDesktopMapPayload, type DispatchMapContent, mapViewOf } from "./dispatch-map";

/**
 * A fixed moment, so that the age of a driver's position does not depend on when the tests run.
 */
const nowMs = Date.parse("2026-05-04T10:00:00Z");
const at = (latitude: number) => ({ latitude, longitude: 7 });
const place = (latitude: number) => create(LocationSchema, at(latitude));
/**
 * Pending and with two usable places by default, so such an order yields two markers and its id
 * turns up twice in the results.
 */
const order = (id: string, fields: MessageInitShape<typeof OrderSchema> = {}) =>
  create(OrderSchema, { id, status: OrderStatus.PENDING, pickup: place(50), dropoff: place(51), ...fields });
const driver = (id: string, minutes: number) => ({
  id,
  location: at(52),
  lastSeenAt: new Date(nowMs - minutes * 60_000).toISOString(),
});
const stop = (orderId: string, lat: number, number: number) => ({ stopId: `${lat}`, orderId, lat, lng: 8, number });
const tour = { id: "t", label: "West", color: "#0f766e", orderIds: ["a"], stops: [stop("a", 53, 1), stop("a", 54, 2)] };

/**
 * Lists one id for each selectable marker, in the order in which they were added.
 */
const show = (content: Partial<DispatchMapContent>) => {
  const { payload, selections } = buildDispatchDesktopMapPayload(
    { drivers: [], orders: [], tours: [], ...content },
    nowMs,
    createSelectionIdAllocator(),
  );
  return { ...payload, marked: [...selections.values()].map(({ id }) => id) };
};

it("shows who can be placed, and the orders that wait", () => {
  const drivers = [
    driver("live", 1),
    driver("stale", 14),
    driver("lost", 16),
    { ...driver("hidden", 1), location: null },
  ];
  const orders = [
    order("waiting"),
    order("done", { status: OrderStatus.COMPLETED }),
    order("on tour", { tourId: "t" }),
    order("nowhere", { pickup: create(LocationSchema), dropoff: undefined }),
  ];
  // A position 14 minutes old still counts, one of 16 minutes does not. Of the orders, one is
  // completed, one belongs to a tour and one has no usable place.
  expect(show({ drivers, orders }).marked).toEqual(["live", "stale", "waiting", "waiting"]);
  // Selecting the completed order brings it onto the map in spite of its status.
  expect(show({ orders, selectedOrderId: "done" }).marked).toEqual(["waiting", "waiting", "done", "done"]);
});

it("draws the route of what is selected, else that of the first tour", () => {
  const orders = [order("a", { tourId: "t" }), order("b")];
  const latitudes = (content: Partial<DispatchMapContent>) =>
    show({ orders, tours: [tour], ...content }).routePath?.map(({ lat }) => lat);
  expect(latitudes({})).toEqual([53, 54]);
  // Order b is on no tour, so its own pickup and dropoff replace the tour's route; the preview
  // below then outranks both.
  expect(latitudes({ selectedOrderId: "b" })).toEqual([50, 51]);
  const routePreviewStops = [1, 2].map((id) => ({ id: `${id}`, ...at(40 + id), type: "stop" as const }));
  expect(latitudes({ selectedOrderId: "b", routePreviewStops })).toEqual([41, 42]);
});

it("keeps drivers when there is more than a map can hold", () => {
  const drivers = Array.from({ length: 300 }, (_, id) => driver(`d${id}`, 0));
  const orders = Array.from({ length: 300 }, (_, id) => order(`o${id}`));
  const { marked } = show({ drivers, orders });
  // 300 drivers and 600 order stops compete for 500 places. The drivers fill indexes 0 to 299,
  // which leaves 200 places, enough for 100 orders.
  expect([marked.length, marked[299], marked[300]]).toEqual([500, "d299", "o0"]);
});

it("looks near at one place, and from farther away at a long route", () => {
  expect(mapViewOf([at(50)])).toEqual({ lat: 50, lng: 7, zoom: 13 });
  // Two degrees of latitude weigh as 3.2, and log2(360 × 360 / (256 × 3.2)) is about 7.3. The
  // single place above would come out near 19 and is capped at 13.
  expect(mapViewOf([at(50), at(52)])).toMatchObject({ lat: 51, zoom: 7.3 });
});
