/*
 * Tests how an edit of a route lives on while the order changes underneath it, and what is sent
 * and locked as a result. Most cases share one stored order A-B-C and an edit of it with D added,
 * then feed a newer state of the order through takeInOrder. The shared values are never mutated;
 * each variation is a new object, so the cases don't depend on their order.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { insertStop, removeStop } from "#app/order-creation";
import {
  type Order,
  OrderOrigin,
  OrderRouteProgressSchema,
  OrderSchema,
  RouteRevisionActor,
  TimeWindowType,
  WaypointStatus,
} from "#sdk/gen/orders/v1/order_pb";
import { isStopComplete } from "./order-route-stops";
import { beginRouteEdit, lockedThroughIndex, routeEditKey, routeRevisionRequest, takeInOrder } from "./route-edit";

const { FLEET_INTERNAL, MARKETPLACE } = OrderOrigin;
const place = (address: string, latitude: number) => ({ address, latitude, longitude: 7 });
/**
 * The spread is shallow: a field in `more` replaces the whole default, so `stops: [X]` leaves no B
 * behind.
 */
const stored = (more: Exclude<MessageInitShape<typeof OrderSchema>, Order> = {}) =>
  create(OrderSchema, {
    id: "o1",
    etag: "1",
    origin: FLEET_INTERNAL,
    pickup: place("A", 50),
    stops: [place("B", 51)],
    dropoff: place("C", 52),
    routeWaypoints: ["w1", "w2", "w3"].map((waypointId, index) => ({ waypointId, index })),
    ...more,
  });

const order = stored();
const begun = beginRouteEdit(order, {});
const located = { address: "D", latitude: 53, longitude: 7 };
/**
 * A new stop goes in before the drop-off and has no place yet; filling in D makes the route
 * A-B-D-C.
 */
const added = insertStop(begun.stops, "new").map((stop) => (stop.id === "new" ? { ...stop, ...located } : stop));
const edited = { ...begun, stops: added };
const addresses = ({ stops }: typeof begun) => stops.map(({ address }) => address).join("");

it("keeps the user's stops through changes of anything but the route", () => {
  // Only etag and notes differ, so the order's route is the one the edit began with and D stays.
  expect(addresses(takeInOrder(edited, stored({ etag: "2", notes: "Theirs" }), {}))).toBe("ABDC");
  // X in place of B matches neither the typed route nor the one it began with, so the edit starts
  // again from the order and reports the loss.
  const rerouted = stored({ etag: "2", stops: [place("X", 54)] });
  expect(takeInOrder(edited, rerouted, {})).toMatchObject({ wasOvertaken: true });
  expect(addresses(takeInOrder(edited, rerouted, {}))).toBe("AXC");
  // Who had changed nothing has lost nothing.
  expect(takeInOrder(begun, rerouted, {}).wasOvertaken).toBe(false);
});

it("keeps what a colleague has said about the stops", () => {
  const options = { withStopDetails: true, timeWindowZone: "UTC" };
  const said = (...details: string[]) => ({
    waypointDetails: details.map((text, waypointIndex) => ({ waypointIndex, details: text, contact: { name: "Ann" } })),
  });
  // Both sides change the same stop in different fields: the user the contact's name, the
  // colleague the details and the time window. Neither change may displace the other.
  const edit = beginRouteEdit(stored(said("", "ramp 1", "")), options);
  const stops = edit.stops.map((stop, index) =>
    index === 1 && stop.deliveryInfo ? { ...stop, deliveryInfo: { ...stop.deliveryInfo, name: "Bob" } } : stop,
  );
  const window = {
    waypoint: { index: 1 },
    timeWindow: { start: { seconds: 3600n }, end: { seconds: 7200n } },
    windowType: TimeWindowType.HARD,
  };
  const theirs = stored({ etag: "2", ...said("", "ramp 2", "ring"), waypointTimeWindows: [window] });

  // The same with a stop more, whose price is still asked for.
  for (const typed of [stops, insertStop(stops, "new")]) {
    // With the added stop the typed route differs from the stored one, so stops are paired by id
    // and not by position. The drop-off then moves from third to fourth place, which is why it is
    // read with at(-1).
    const [, middle, ...others] = takeInOrder({ ...edit, stops: typed }, theirs, options).stops;
    expect(middle).toMatchObject({
      deliveryInfo: { name: "Bob", details: "ramp 2" },
      timeWindow: { end: expect.anything() },
    });
    expect(others.at(-1)?.deliveryInfo).toMatchObject({ name: "Ann", details: "ring" });
  }
});

it("asks for a price of exactly this route", () => {
  const { DISPATCHER } = RouteRevisionActor;
  // The second and third edit have the same stops and differ only in the order's etag, which must
  // be enough for a new key.
  const keys = [begun, edited, takeInOrder(edited, stored({ etag: "2" }), {})].map((edit) =>
    routeEditKey(edit, DISPATCHER),
  );
  expect(new Set(keys).size).toBe(3);
  expect(insertStop(begun.stops, "new").every(isStopComplete)).toBe(false);
  // waypointIndex counts along the whole route with the pickup as 0, so the first stop in between
  // has index 1.
  expect(routeRevisionRequest(edited, { actor: DISPATCHER, reason: "" })).toMatchObject({
    dropoff: { address: "C" },
    stops: [{ address: "B" }, { address: "D" }],
    stopActivities: [{ waypointIndex: 1 }, { waypointIndex: 2 }],
  });
});

it("notices when the stop of the cash goes", () => {
  const cash = stored({ cashCollection: { required: true, waypoint: { waypointId: "w2", index: 1 } } });
  const edit = beginRouteEdit(cash, {});
  // The cash stop is remembered by id and not by index, so that it is still found after stops are
  // added or moved.
  expect(edit.cashStopId).toBe("mid-0");
  // With its stop gone the id is no longer found, and the field is left out. A kept index 1 would
  // now point at the drop-off.
  const without = routeRevisionRequest({ ...edit, stops: removeStop(edit.stops, 1) }, { actor: 1, reason: "" });
  expect(without).not.toHaveProperty("cashCollectionWaypoint");
});

// -1 locks nothing, 0 locks the pickup. An arrival counts only on a fleet's own order: in the last
// row the driver has arrived at stop 1, but only stop 0 is completed, so the result is 0.
it.each([
  ["a fleet's own order on which nothing has happened", FLEET_INTERNAL, [], -1],
  ["a fleet's own order with its driver at the pickup", FLEET_INTERNAL, [{ arrivedAt: {} }], 0],
  ["a booked order on which nothing has happened", MARKETPLACE, [], 0],
  [
    "a booked order with its driver at a stop",
    MARKETPLACE,
    [{ status: WaypointStatus.COMPLETED }, { arrivedAt: {} }],
    0,
  ],
])("locks the stops of %s", (_name, origin, waypoints, index) => {
  expect(lockedThroughIndex(stored({ origin }), create(OrderRouteProgressSchema, { waypoints }))).toBe(index);
});
