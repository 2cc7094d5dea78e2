/*
 * Checks the rules for editing an order against one stored order with a pickup, one stop and a
 * dropoff. Form values are read from that order, changed in one or two places, and passed to the
 * comparison, the request builder or the rebase. The last cases feed made-up refusals to the error
 * mapping. The order and its values are shared by the tests, so each test spreads them into a new
 * object instead of changing them.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import { ArrivalNoticeSetting, type Order, OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import { buildOrderDetailsUpdate, orderEditErrorCode } from "./order-details-update";
import {
  contactFromStops,
  type OrderEditValues,
  orderEditChangedPaths,
  orderEditValues,
  rebaseOrderEditValues,
  waypointDetailsFromStops,
} from "./order-edit-values";
import { orderRouteStops } from "./order-route-stops";

const place = (address: string, latitude: number) => ({ address, latitude, longitude: 7 });
/**
 * Fields in `more` replace the defaults whole, they are not merged: `stops: []` leaves no stop
 * between pickup and dropoff. Only waypoint 1 has details, so the pickup and the dropoff start out
 * blank.
 */
const stored = (more: Exclude<MessageInitShape<typeof OrderSchema>, Order> = {}) =>
  create(OrderSchema, {
    id: "o1",
    etag: "7",
    pickup: place("A", 50),
    stops: [place("B", 51)],
    dropoff: place("C", 52),
    routeWaypoints: ["w1", "w2", "w3"].map((waypointId, index) => ({ waypointId, index })),
    notes: "Ring twice",
    waypointDetails: [{ waypointIndex: 1, contact: { name: "Ute", email: "ute@example.com" }, details: "Gate 3" }],
    proofOfDelivery: { policy: { pickupMinPhotoCount: 1 } },
    externalTmsReference: {
      tourNumber: "T9",
      stops: [{ waypointId: "w2", waypointIndex: 1, shipmentNumbers: ["S1"] }],
    },
    ...more,
  });

const order = stored();
const values = orderEditValues(order);
const [first, second, third] = values.waypointDetails;
const withSecondStop = (change: Partial<NonNullable<typeof second>>) => ({
  waypointDetails: [first, { ...second, ...change }, third] as OrderEditValues["waypointDetails"],
});

// The expected paths stand in the order of the comparison table, and toEqual checks that order
// too. A missing proof policy means that the form has nothing to say about it, not that the policy
// was removed.
it.each<[string, Partial<OrderEditValues>, string[]]>([
  ["blanks around a text", { notes: " Ring twice " }, []],
  ["another id for the same place", withSecondStop({ googlePlaceId: "g2" }), []],
  ["the general rule for notices, said aloud", withSecondStop({ arrivalNotice: ArrivalNoticeSetting.RULE }), []],
  ["no proof policy in the form", { proofOfDeliveryPolicy: undefined }, []],
  ["notes and a stop", { notes: "", ...withSecondStop({ details: "Gate 4" }) }, ["notes", "waypoint_details"]],
  ["the tour", { externalTms: { ...values.externalTms, tourNumber: "" } }, ["external_tms_reference"]],
])("names what changed: %s", (_name, change, paths) => {
  const edited = { ...values, ...change };
  expect(orderEditChangedPaths(order, edited)).toEqual(paths);
  // The builder returns undefined when nothing has changed, which counts here as an empty list of
  // paths.
  expect(buildOrderDetailsUpdate(order, edited, "r1")?.updateMask?.paths ?? []).toEqual(paths);
});

it("takes the stops of an untouched form for unchanged", () => {
  // Goes from the order to route stops and back. Without `withStopDetails` the stops would carry
  // no contact, and Ute and "Gate 3" would look deleted.
  const stops = orderRouteStops(order, { withStopDetails: true });
  expect(orderEditChangedPaths(order, { ...values, waypointDetails: waypointDetailsFromStops(stops, order) })).toEqual(
    [],
  );
});

it.each([
  { name: "the first person at the stops", contact: "Ute", asked: "Max" },
  { name: "somebody named for the order alone", contact: "Office", asked: "Office" },
])("asks $name about an order", ({ contact, asked }) => {
  const known = orderRouteStops(order, { withStopDetails: true });
  // Only the middle stop has deliveryInfo, so Max takes Ute's place there. A contact that still
  // matches Ute follows to Max, while "Office" matches nobody at the stops and stays.
  const stops = known.map((stop) =>
    stop.deliveryInfo ? { ...stop, deliveryInfo: { ...stop.deliveryInfo, name: "Max" } } : stop,
  );
  expect(contactFromStops({ name: contact, phone: "", email: "" }, stops, known).name).toBe(asked);
});

it("removes the tour when its number is emptied", () => {
  // A single blank differs from "T9", so the path is listed, and it trims to nothing, so the tour
  // is sent empty.
  const emptied = { ...values, externalTms: { ...values.externalTms, tourNumber: " " } };
  expect(buildOrderDetailsUpdate(order, emptied, "r1")?.externalTmsReference).toMatchObject({
    tourNumber: "",
    stops: [],
  });
});

it("carries the user's changes over to what others have left", () => {
  const edited = { ...values, notes: "Mine", ...withSecondStop({ details: "Mine" }) };
  // Both sides changed the notes, where the user's text wins. The reference was changed only by
  // others, so theirs stays.
  const changedByOthers = stored({ etag: "8", notes: "Theirs", internalReference: "Theirs" });
  const kept = rebaseOrderEditValues(order, changedByOthers, edited);
  expect(kept).toMatchObject({ notes: "Mine", internalReference: "Theirs" });
  expect(kept.waypointDetails[1]?.details).toBe("Mine");

  // On another route, nobody knows to which stop a detail belongs.
  const rerouted = stored({ stops: [], routeWaypoints: [{ waypointId: "w1" }, { waypointId: "w3", index: 1 }] });
  // The waypoint ids differ, so the user's three entries give way to the newer order's own two,
  // pickup and dropoff.
  expect(rebaseOrderEditValues(order, rerouted, edited).waypointDetails).toHaveLength(2);
});

// The first row carries a reason that has a code of its own, yet Aborted outranks it. The last two
// share an unknown reason, so the status code alone decides.
it.each([
  [Code.Aborted, "SHIPMENT_VEHICLE_FIT", "stale"],
  [Code.InvalidArgument, "GOODS_ALLOCATION_UNBALANCED", "goodsPlan"],
  [Code.FailedPrecondition, "INTERNAL_ORDER_CARGO_LOCKED", "cargoLocked"],
  [Code.FailedPrecondition, "SOMETHING_ELSE", "notEditable"],
  [Code.Unavailable, "SOMETHING_ELSE", "generic"],
])("says why an order was not changed: %s %s", (code, reason, key) => {
  const info = { desc: ErrorInfoSchema, value: { reason } };
  expect(orderEditErrorCode(new ConnectError("refused", code, undefined, [info]))).toBe(key);
});
