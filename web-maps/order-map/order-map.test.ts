/*
 * Runs the payload builder over a table of stop lists and compares circle labels, route, zoom, fit
 * and centre with the expected values.
 */
import { expect, it } from "vitest";
import { DEFAULT_MAP_CENTER } from "../map-center";
import { buildDesktopOrderMapPayload } from "./desktop-order-map-payload";
import type { OrderMapStop } from "./order-map-stop";

/**
 * A call without a latitude still gets longitude 7, which makes a stop with half a position.
 */
const stop = (type: OrderMapStop["type"], latitude?: number, longitude = 7): OrderMapStop => ({
  type,
  latitude,
  longitude,
});
const a = { lat: 50.9, lng: 7 };
const b = { lat: 51, lng: 7 };
const c = { lat: 51.1, lng: 7 };
const route = [stop("pickup", 50.9), stop("stop", 51), stop("dropoff", 51.1)];

it.each([
  { name: "a route", stops: route, labels: ["1", "2", "3"], path: [a, b, c], zoom: 12 },
  {
    name: "a stop under the pin",
    stops: route,
    pin: { id: "pin-2", position: b },
    labels: ["1", "3"],
    path: [a, b, c],
    zoom: 12,
  },
  {
    name: "one place twice",
    stops: [stop("pickup", 51), stop("dropoff", 51)],
    labels: ["1"],
    path: undefined,
    zoom: 14,
  },
  { name: "missing places", stops: [stop("pickup"), stop("stop", 0, 0)], labels: undefined, path: undefined, zoom: 12 },
])("shows $name", ({ stops, pin, labels, path, zoom }) => {
  const payload = buildDesktopOrderMapPayload(stops, pin);
  // Expecting `undefined` means that the payload has no marker list; an empty list would fail.
  expect(payload.markers?.map(({ circle }) => circle?.label)).toEqual(labels);
  expect(payload.routePath).toEqual(path);
  expect(payload).toMatchObject({ zoom, fitToContent: Boolean(labels), ...(pin && { pin }) });
  // One place alone has no route to take the centre from, so its label stands for `b`; with
  // neither, the default centre is due.
  expect(payload.center).toEqual(path?.[0] ?? (labels ? b : DEFAULT_MAP_CENTER));
});
