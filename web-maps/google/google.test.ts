/*
 * Checks with tables of cases which stops make up a route request and which maps language follows
 * from a page language.
 */
import { expect, it } from "vitest";
import { buildRouteRequest } from "./driving-routes";
import { googleMapsLanguage } from "./google-maps-language";

const a = { lat: 50, lng: 7 };
const b = { lat: 51, lng: 7 };
const c = { lat: 52, lng: 7 };
const stop = ({ lat, lng }: typeof a) => ({ latitude: lat, longitude: lng });

// In the first case { latitude: 5 } is half a place, so only a remains and there is no request. In
// the second the empty stop vanishes and adds no intermediates.
it.each([
  [[stop(a), {}, { latitude: 5 }], undefined],
  [[stop(a), {}, stop(b)], { origin: a, destination: b }],
  [[stop(a), stop(b), stop(c)], { origin: a, destination: c, intermediates: [b] }],
])("asks for a route only between places that are known", (stops, request) => {
  expect(buildRouteRequest(stops)).toEqual(request);
});

it.each([
  ["de-AT", "de"],
  ["DE", "de"],
  ["en-GB", "en"],
  ["fr", "en"],
  ["", "en"],
])("shows pages in '%s' maps in %s", (page, maps) => {
  expect(googleMapsLanguage(page)).toBe(maps);
});
