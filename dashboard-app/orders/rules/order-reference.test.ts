/*
 * Checks how orders and tours are named, how addresses are shortened, how a route gets its
 * headline and how refusals are read. Most tests map a list of inputs through one function and
 * compare the whole list, so the position links an input to its result. The refusal helper builds
 * the errors that the last two tests read.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import { OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import { displayAddress, shortAddress } from "./order-address";
import { destinationLabel, orderHeadline, pickupLabel } from "./order-headline";
import { formatOrderReference, formatTourLabel, matchesReferenceQuery, stripTourPrefix } from "./order-reference";
import { externalTmsExistingOrderId, isRefusalForInput, orderRefusalReason } from "./order-refusal";

const id = "0e4c1f52-8a3b-4c6d-9e7f-1234567abcde";

it("names orders and tours as people do", () => {
  // Only a UUID is cut to its last six characters. Other numbers are trimmed and kept whole, and
  // placeholders and null end as a dash without the prefix.
  expect([id, " EXT-4711 ", "—", "-", null].map(formatOrderReference)).toEqual(["#7ABCDE", "#EXT-4711", "—", "—", "—"]);
  expect([{ id, label: " Nord " }, { id }].map(formatTourLabel)).toEqual(["Nord · T-7ABCDE", "T-7ABCDE"]);
  // "Tournai" stays whole because a letter follows "tour"; the bare word leaves an empty name.
  expect(["Tour: Nord", "TOUR · 4", "Tournai", "tour"].map(stripTourPrefix)).toEqual(["Nord", "4", "Tournai", ""]);
  // The search covers the whole id, so "0e4c" from its beginning matches although the short form
  // does not show it. A lone "#" is an empty query and matches too.
  expect(["#7abcde", "#", "0e4c"].every((query) => matchesReferenceQuery(id, query))).toBe(true);
  expect([matchesReferenceQuery(id, "7abcdf"), matchesReferenceQuery("", "7")]).toEqual([false, false]);
});

it("shortens addresses", () => {
  const address = "Musterweg 1, 50667 Köln-Bezirk Innenstadt, Deutschland";
  expect([shortAddress(address), displayAddress(address)]).toEqual(["Musterweg 1", "Musterweg 1, 50667 Köln"]);
  // The two functions have different placeholders: a hyphen for the short form, a dash for the
  // display form.
  expect([shortAddress(", Germany"), shortAddress(undefined), displayAddress("")]).toEqual(["-", "-", "—"]);
});

it("heads an order with the last place where something is delivered", () => {
  const place = (address: string) => ({ address });
  // Index 0 is the pickup, 1 and 2 are the stops and 3 is the dropoff. As w2 and w3 are returns,
  // the first stop is the last place with a delivery.
  const fields: MessageInitShape<typeof OrderSchema> = {
    pickup: place("Hafenstraße 4, 50735 Köln, Germany"),
    stops: [place("Ringstraße 9, Bonn"), place("Hafenstraße 4, Köln")],
    dropoff: place("Depot, Köln"),
    routeWaypoints: [0, 1, 2, 3].map((index) => ({ index, waypointId: `w${index}` })),
    returnWaypointIds: ["w2", "w3"],
    waypointDetails: [{ waypointIndex: 1, placeName: "Möbel Kern" }],
    customerParty: { displayName: "Jana Hoffmann" },
  };
  const order = create(OrderSchema, fields);
  expect(orderHeadline(order)).toBe("Hafenstraße 4 → Ringstraße 9");
  // Names take precedence over addresses here: the customer's for the pickup, the waypoint's place
  // name for the destination.
  expect([pickupLabel(order), destinationLabel(order)]).toEqual(["Jana Hoffmann", "Möbel Kern"]);
});

/**
 * Each reason becomes an ErrorInfo of its own, and no reasons means no details. The spaces around
 * the order id are there to show that it gets trimmed.
 */
function refusal(code: Code, message: string, ...reasons: string[]): ConnectError {
  const details = reasons.map((reason) => ({
    desc: ErrorInfoSchema,
    value: { reason, metadata: { order_id: " o9 " } },
  }));
  return new ConnectError(message, code, undefined, details);
}

// An unknown reason does not hide a known one behind it. The message is read only if the error
// carries no reason at all; even an empty reason rules it out.
it.each([
  ["invoiced", refusal(Code.FailedPrecondition, "", "SOMETHING_NEW", "ORDER_INVOICED")],
  ["vehicle_booking_conflict", refusal(Code.FailedPrecondition, "fleet vehicle unavailable")],
  [undefined, refusal(Code.FailedPrecondition, "fleet vehicle unavailable", "SOMETHING_NEW")],
  [undefined, refusal(Code.FailedPrecondition, "fleet vehicle unavailable", "")],
  [undefined, new Error("offline")],
  [undefined, null],
])("reads the refusal %s", (reason, error) => {
  expect(orderRefusalReason(error)).toBe(reason);
});

// A reused key is the exception among invalid arguments, and a vehicle that does not fit counts in
// spite of its other code.
it("knows what would be refused again", () => {
  expect(isRefusalForInput(refusal(Code.InvalidArgument, ""))).toBe(true);
  expect(isRefusalForInput(refusal(Code.InvalidArgument, "", "IDEMPOTENCY_KEY_REUSED"))).toBe(false);
  expect(isRefusalForInput(refusal(Code.FailedPrecondition, "", "SHIPMENT_VEHICLE_FIT"))).toBe(true);
  expect(externalTmsExistingOrderId(refusal(Code.AlreadyExists, "", "EXTERNAL_TMS_TOUR_EXISTS"))).toBe("o9");
});
