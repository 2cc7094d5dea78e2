/*
 * Tests the pure helpers for addresses and stops: shortening an address, splitting it, finding its
 * town, judging its precision and what it lacks, and noticing a stop that needs an exact spot.
 * Tables pair inputs with results, and the stop cases build on one shared area in Köln.
 */
import { expect, it } from "vitest";
import {
  applyPinnedLocation,
  findNewAreaLocationId,
  missingAddressPart,
  missingAddressPartOfTypes,
  normalizeDisplayAddress,
  type PlannedLocation,
  placePrecisionOfTypes,
  splitDisplayAddress,
  townOf,
} from "./location";

it.each([
  ["Musterweg 1, 50667 Köln-Bezirk Innenstadt, Deutschland", "Musterweg 1, 50667 Köln"],
  [" Musterweg 1, 50667 Köln, germany", "Musterweg 1, 50667 Köln"],
  ["Rue Haute 3, 1000 Bruxelles, Belgique", "Rue Haute 3, 1000 Bruxelles, Belgique"],
])("%s is shown as %s", (address, shown) => {
  expect(normalizeDisplayAddress(address)).toBe(shown);
});

// "DE" is dropped only by the split, and only as the last of several parts; "Berlin" alone stays
// as the street.
it.each([
  ["Hauptstr. 5, 50667 Köln, DE", { street: "Hauptstr. 5", locality: "50667 Köln" }],
  ["Berlin", { street: "Berlin" }],
  [undefined, { street: "" }],
])("%s has the lines %o", (address, lines) => {
  expect(splitDisplayAddress(address)).toEqual(lines);
});

// The part that starts with a postcode wins wherever it stands; without one the first part is
// taken, as for "Wien".
it.each([
  ["50667 Köln", "Köln"],
  ["Hafenstraße 1, 20457 Hamburg", "Hamburg"],
  ["1000 Bruxelles, Belgique", "Bruxelles"],
  ["Wien, Österreich", "Wien"],
])("%s is in %s", (locality, town) => {
  expect(townOf(locality)).toBe(town);
});

// A type that isn't known as an area counts as a point, and so does an empty list. Among areas,
// only a "route" lacks just the house number.
it.each([
  [["route"], "area", "houseNumber"],
  [["locality", "political"], "area", "street"],
  [["administrative_area_level_3"], "area", "street"],
  [["street_address"], "point", undefined],
  [[], "point", undefined],
])("%o is a place of precision %s that lacks %s", (types, precision, missing) => {
  expect([placePrecisionOfTypes(types), missingAddressPartOfTypes(types)]).toEqual([precision, missing]);
});

// With no `missingPart` given, the text decides: a first part with letters and no digits, followed
// by a part with a postcode, is a street without its number.
it.each([
  ["Venloer Straße, 50672 Köln, Deutschland", "houseNumber"],
  ["50672 Köln", "street"],
  ["Köln, Deutschland", "street"],
])("%s lacks its %s", (address, missing) => {
  expect(missingAddressPart({ address })).toBe(missing);
});

const area: PlannedLocation = {
  id: "a",
  address: "Köln",
  latitude: 50.94,
  longitude: 6.96,
  locationPrecision: "area",
  missingPart: "street",
  googlePlaceId: "place.koln",
};
const point: PlannedLocation = { ...area, locationPrecision: "point" };

// Stops are matched by `id`, and an area whose address hasn't changed is not asked about again.
it.each([
  { name: "a stop that is new", previous: [], found: "a" },
  { name: "a stop that was exact before", previous: [point], found: "a" },
  { name: "an area with another address", previous: [{ ...area, address: "Bonn" }], found: "a" },
  { name: "an area as it was", previous: [area], found: undefined },
])("asks for the exact spot of $name: $found", ({ previous, found }) => {
  expect(findNewAreaLocationId(previous, [area])).toBe(found);
});

it("forgets what a place lacked once its spot is chosen", () => {
  const spot = { address: "Venloer Straße 4, 50672 Köln", latitude: 50.941, longitude: 6.94 };
  // The old `missingPart` and `googlePlaceId` must not survive the move, because they describe the
  // former place; a leftover value would fail this comparison.
  expect(applyPinnedLocation(area, spot)).toEqual({ id: "a", locationPrecision: "point", ...spot });
});
