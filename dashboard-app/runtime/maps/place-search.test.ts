/*
 * Covers the functions behind address suggestions, from building a request and reading its answer
 * to ordering, filtering and merging saved and recent places. These functions take plain values
 * and return plain values, so no host or service is set up. Saved places and orders are built from
 * their protobuf schemas, which fill the fields a test leaves out with their defaults. Most
 * fixtures share the coordinates in `at`, since their text and order are what matters.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { expect, it } from "vitest";
import { CrmPlaceKind, CrmPlaceSchema } from "#sdk/gen/crm/v1/crm_pb";
import { OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import {
  buildPlaceAutocompleteRequest,
  filterPlaceSuggestions,
  parsePlaceDetails,
  parsePlacePredictions,
  pickSearchBias,
  toRecentPlaceSuggestions,
  toSavedPlaceSuggestions,
} from "./place-search";

const at = { latitude: 50.94, longitude: 6.96 };

// "kö " has two characters once trimmed and asks for nothing, while " köl" has three and does. A
// position of 0, 0 counts as none, so it gives no bias.
it.each([
  { query: "kö ", request: undefined },
  { query: " köl", request: { input: "köl", country: ["de", "at"] } },
  { query: "lyon", scope: "worldwide" as const, request: { input: "lyon", country: [] } },
  {
    query: "köln",
    near: at,
    request: { input: "köln", country: ["de", "at"], locationBias: { lat: 50.94, lng: 6.96 } },
  },
  { query: "köln", near: { latitude: 0, longitude: 0 }, request: { input: "köln", country: ["de", "at"] } },
])("asks for places like '$query' with $request", ({ request, ...search }) => {
  expect(buildPlaceAutocompleteRequest(search)).toEqual(request);
});

it("reads predictions and details, whatever is missing in them", () => {
  const predictions = [
    {
      place_id: "1",
      structured_formatting: { main_text: " Holzwerk ", secondary_text: "Köln" },
      types: ["establishment"],
    },
    { place_id: "2", description: "Venloer Straße", types: ["route"] },
    { place_id: " ", description: "without an id" },
    { place_id: "3", structured_formatting: { main_text: 7 } },
    null,
  ];
  // Entries "1" and "2" remain. A blank id, a title that is a number with no description to
  // replace it, and null are each dropped without spoiling the rest.
  expect(parsePlacePredictions({ predictions })).toEqual([
    { placeId: "1", title: "Holzwerk", subtitle: "Köln", isBusiness: true, precision: "point" },
    { placeId: "2", title: "Venloer Straße", isBusiness: false, precision: "area", missingPart: "houseNumber" },
  ]);
  expect([null, [], { predictions: "none" }].map(parsePlacePredictions)).toEqual([[], [], []]);

  const result = { name: " Holzwerk ", geometry: { location: { lat: 50.94, lng: 6.96 } } };
  expect(parsePlaceDetails({ status: "OK", result })).toEqual({ placeId: "", name: "Holzwerk", coordinates: at });
  // The position is good here, so it is the status alone that rejects the answer.
  expect(parsePlaceDetails({ status: "NOT_FOUND", result })).toBeUndefined();
  expect(parsePlaceDetails({ status: "OK", result: { geometry: { location: { lat: 0, lng: 0 } } } })).toBeUndefined();
});

/**
 * The label doubles as the id, which lets the tests tell places apart by either. `more` is spread
 * last and can replace the whole address, as "Nirgends" does to lose its coordinates.
 */
const savedPlace = (label: string, more: object = {}) =>
  create(CrmPlaceSchema, { id: label, label, address: { formattedAddress: `${label} 1, Köln`, ...at }, ...more });

it("offers saved places in the order in which they are needed", () => {
  const places = [
    savedPlace("Archiv"),
    savedPlace("Lager", { useCount: 9, contact: { name: "Frau Brandt" }, instructions: "Ring twice" }),
    savedPlace("Laden", { lastUsedAt: timestampFromMs(1_000_000) }),
    savedPlace("Tor", { isDefaultPickup: true }),
    savedPlace("Büro", { kind: CrmPlaceKind.WORK }),
    savedPlace("Wohnung", { kind: CrmPlaceKind.HOME }),
    savedPlace("Kunde", { accountId: "account" }),
    savedPlace("Nirgends", { address: { formattedAddress: "Nirgends" } }),
  ];
  const suggestions = toSavedPlaceSuggestions(places, { home: "Home", work: "Work" });
  // "Tor" leads the custom places as default pickup, then "Laden" with a last use, "Lager" with
  // nine uses and "Archiv" with neither. "Kunde" belongs to an account and "Nirgends" has no
  // position, so both are missing.
  expect(suggestions.map(({ title }) => title)).toEqual(["Home", "Work", "Tor", "Laden", "Lager", "Archiv"]);
  // One known detail is enough for a contact; the missing phone is filled with an empty string.
  expect(suggestions[4]).toMatchObject({
    contact: { name: "Frau Brandt", phone: "", details: "Ring twice" },
    crm: { crmPlaceId: "Lager", crmPlaceLabel: "Lager" },
  });
});

const order = (id: string, addresses: string[]) => {
  // The first address is the pickup and the last the dropoff. `pop` takes the last one out of
  // `stops` before `create` reads that array, so it is not a stop as well.
  const [pickup, ...stops] = addresses.map((address) => ({ address, ...at }));
  return create(OrderSchema, { id, pickup, dropoff: stops.pop(), stops, contact: { name: "Jana", phone: "" } });
};

it("offers each place of earlier orders once, up to the limit", () => {
  const orders = [
    order("a", ["Hafen 1, 50667 Köln", "Markt", " LAGER 1, köln "]),
    order("b", ["markt", "Hof", "Werk"]),
  ];
  const saved = [{ address: "Lager 1, Köln" }];
  const recent = toRecentPlaceSuggestions(orders, saved);
  // " LAGER 1, köln " equals the saved address once trimmed and lowercased, and the second "markt"
  // repeats the first. That removes the dropoff of "a" and the pickup of "b".
  expect(recent.map(({ id }) => id)).toEqual(["a-pickup", "a-stop-0", "b-stop-0", "b-dropoff"]);
  expect(recent[0]).toMatchObject({ title: "Hafen 1", subtitle: "50667 Köln", contact: { name: "Jana" } });
  // A limit of 3 stops within order "b", after "Hof".
  expect(toRecentPlaceSuggestions(orders, saved, 3)).toHaveLength(3);
});

it("filters by every word, whatever its accents, and shows three at most", () => {
  const saved = toSavedPlaceSuggestions(
    ["Straße A", "Straße B"].map((label) => savedPlace(label)),
    { home: "", work: "" },
  );
  const recent = toRecentPlaceSuggestions([order("a", ["Dorfstraße 1", "Dorfstraße 2", "Dorfstraße 3"])]);
  const filter = (query: string) => {
    const found = filterPlaceSuggestions({ query, saved, recent });
    return [found.saved.length, found.recent.length];
  };
  // Two saved matches for "strasse" leave room for one recent place. A blank query has no words
  // and returns all five, since the limit of three applies to real queries only.
  expect(["strasse", "STRASSE koln", "dorf", " ", "mond"].map(filter)).toEqual([
    [2, 1],
    [2, 0],
    [0, 3],
    [2, 3],
    [0, 0],
  ]);
});

it("searches around the device, else the route, else saved places", () => {
  const saved = [{ coordinates: { latitude: 3, longitude: 3 } }];
  const nowhere = { latitude: 0, longitude: 0 };
  expect(pickSearchBias({ device: { latitude: 1, longitude: 1 }, route: [at], saved })?.latitude).toBe(1);
  // The device is unknown and the first point of the route is 0, 0, so the second one is taken.
  expect(pickSearchBias({ device: null, route: [nowhere, at], saved })).toEqual(at);
  expect(pickSearchBias({ route: [nowhere], saved })?.latitude).toBe(3);
  expect(pickSearchBias({ route: [], saved: [] })).toBeUndefined();
});
