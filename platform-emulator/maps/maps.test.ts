/*
 * Checks search, geocoding, road paths and the order of stops against the real towns and sites of
 * the seed, with nothing mocked. Most tests turn names or addresses into places first and hand
 * those on to routing, so a fault in the search can also show up in the tests of routes and stops.
 * Expected distances are in metres and leave some room, since places and paths need not meet a
 * point exactly.
 */
import { expect, it } from "vitest";
import { mapRouteOptimizationSchema } from "#sdk/forms";
import { type Point, straightDistance } from "../geo/route-length";
import { addressOf } from "../seed/sites";
import { findPlace, type Place, placeId, pointOf, toPlaceRecord, toPrediction } from "./place";
import { geocode, geocodeMatches, reverseGeocode, searchPlaces } from "./place-search";
import { driveOn, encodePolyline, roadPath } from "./roads";
import { orderStops } from "./stop-order";
import { SITES, TOWNS, type Town } from "./towns";

// The second column is the start of a regular expression, not the whole description: "Lindenallee
// 12, 50" leaves the rest of the postal code open. In the last row "3a" loses its letter, and
// "der" stays small because only the first word and words of four letters or more get a capital.
it.each([
  ["Köl", "Köln, Deutschland"],
  ["duesseldorf", "Düsseldorf, Deutschland"],
  ["lindenallee 12 köln", "Lindenallee 12, 50"],
  ["Dürener Str. 174, 50931", "Dürener Straße 174, 50931 Köln"],
  ["dürenerstrasse", "Dürener Straße, 50931 Köln"],
  ["Kaffeerösterei", "Kaffeerösterei Mohnhof, Vogelsanger Straße 200, 50825 Köln"],
  ["Bahnhofstraße Freiburg", "Bahnhofstraße, 79"],
  ["Marienplatz 1, München", "Marienplatz 1, 8\\d{4} München"],
  ["Markt 1, 53111 Bonn", "Markt 1, 53111 Bonn"],
  ["bahnhofstr. 4, 53113 Bonn", "Bahnhofstraße 4, 53113 Bonn"],
  ["an der alten str. 3a 50667 köl", "An der Alten Straße 3, 50667 Köln"],
])("finds %s", (typed, description) => {
  const [first] = searchPlaces(typed);
  expect(first && toPrediction(first, "de").description).toMatch(new RegExp(`^${description}`));
  // The id alone must be enough to rebuild the place, even for a house that inventHouse made up
  // and no list holds.
  expect(first && findPlace(placeId(first))).toEqual(first);
});

it("knows where every company of the seed lies, there and back", () => {
  for (const site of SITES) {
    const place = geocode(`${addressOf(site)}, Deutschland`);
    // Throwing names the site that is missing, and tells the compiler that there is a place from
    // here on.
    if (!place) throw new Error(`${site.name} is not on the map`);
    expect(toPlaceRecord(place, "de").formatted_address).toBe(`${addressOf(site)}, Deutschland`);
    expect(straightDistance(pointOf(place), site)).toBeLessThan(20);
    // reverseGeocode accepts houses up to 2.5 km away, so finding one proves little; the distance
    // has to be checked as well.
    const back = reverseGeocode(site);
    expect(back && straightDistance(pointOf(back), site)).toBeLessThan(20);
  }
});

it("leads an unknown street to its town, and nobody to the sea", () => {
  // Counts different towns, as several matches may lie in the same one.
  const towns = (address: string) => new Set(geocodeMatches(address).map(({ town }) => town.name)).size;
  // The postal code decides here: scoreOf drops entries of towns without a code that starts with
  // 51.
  expect(towns("Hauptstraße 5, 51373 Leverkusen")).toBe(1);
  expect(towns("Hauptstraße 5")).toBeGreaterThan(1);
  // Without a house number no street is invented, so geocode tries the parts between commas from
  // the last one backwards. The result must hold the town and nothing else.
  expect(geocode("Erfundene Gasse, 20095 Hamburg")).toEqual({ town: expect.objectContaining({ name: "Hamburg" }) });
  // A point in the North Sea, farther from every town than the 60 km that reverseGeocode allows.
  expect(reverseGeocode({ latitude: 54.9, longitude: 5 })).toBeUndefined();
});

/**
 * A name that is not found would stand for the first town, so use only names that are on the map.
 */
const at = (town: string) => {
  const { latitude: lat, longitude: lng } = pointOf(geocode(town) ?? { town: TOWNS[0] as Town });
  return { lat, lng };
};

it.each([
  ["the shortest way", {}, ["Bonn", "Koblenz", "Mainz"]],
  ["what must be loaded first", { dependencies: [{ before: "Mainz", after: "Bonn" }] }, ["Mainz", "Koblenz", "Bonn"]],
])("orders stops by %s", (_name, more, expected) => {
  // Deliberately not in the order of either expected result, so that handing the list back
  // unchanged fails.
  const waypoints = ["Mainz", "Bonn", "Koblenz"].map((id) => ({ id, ...at(id) }));
  const request = { pickup: at("Köln"), mode: "driving", waypoints, openEnd: true, ...more };
  const answer = orderStops(mapRouteOptimizationSchema.parse(request), new Date());
  // The order holds positions in the request's list: 1, 2, 0 reads as Bonn, Koblenz, Mainz.
  expect(answer.waypoint_order?.map((position) => waypoints[position]?.id)).toEqual(expected);
  // A missing baseline counts as 0, which makes the check fail instead of passing unnoticed.
  expect(answer.route_duration_seconds).toBeLessThanOrEqual(answer.baseline_duration_seconds ?? 0);
});

it("takes the motorway where that is quicker", () => {
  const way = (from: string, to: string) => roadPath([from, to].map((name) => pointOf(geocode(name) as Place)));
  // Near means that some point of the path lies within the town's radius, turned from kilometres
  // into metres.
  const isNear = (name: string, path: Point[]) => {
    const { town } = geocode(name) as Place;
    return path.some((point) => straightDistance(point, town) < town.radiusKm * 1_000);
  };
  const toMunich = way("Köln", "München");
  // Hannover lies far off this way; its false shows that isNear does not simply accept every town.
  expect(["Frankfurt", "Würzburg", "Nürnberg", "Hannover"].map((town) => isNear(town, toMunich))).toEqual([
    true,
    true,
    true,
    false,
  ]);
  // A short trip between two neighbours of Köln must not be drawn into the city to reach a
  // motorway.
  expect(isNear("Köln", way("Brühl", "Hürth"))).toBe(false);
  // The well-known sample of the encoded polyline format. Each point after the first is stored as
  // its difference from the one before, so three points also cover the differences.
  expect(
    encodePolyline(
      [38.5, 40.7, 43.252].map((latitude, index) => ({
        latitude,
        longitude: [-120.2, -120.95, -126.453][index] ?? 0,
      })),
    ),
  ).toBe("_p~iF~ps|U_ulLnnqC_mqNvxq`@");
});

it("keeps a driver on his way", () => {
  const way = roadPath(["Köln", "Bonn"].map((name) => pointOf(geocode(name) as Place)));
  const start = way[5] as Point;
  // About 55 metres north of the way, so driveOn has to bring him back to it before going on.
  const beside = { ...start, latitude: start.latitude + 0.0005 };
  const { at } = driveOn(way, beside, 2);
  expect(straightDistance(start, at)).toBeGreaterThan(500);
  // Driving on by 0 from there hardly moves him, which shows that he was already on the way.
  expect(straightDistance(at, driveOn(way, at, 0).at)).toBeLessThan(5);
  // More than the way has left: he stops at its last point and does not go past it.
  expect(driveOn(way, at, 100).at).toEqual(way.at(-1));
});

it("names the stop that can't be reached in time", () => {
  // Ends half an hour after the planned departure, far too soon to get from Köln to München. Bonn
  // has no window and must stay out of the list.
  const timeWindow = { type: "hard", end: "2026-05-04T07:30:00Z" };
  const request = {
    pickup: at("Köln"),
    mode: "driving",
    plannedDepartureTime: "2026-05-04T07:00:00Z",
    waypoints: [
      { id: "m", ...at("München"), timeWindow },
      { id: "b", ...at("Bonn") },
    ],
  };
  expect(orderStops(mapRouteOptimizationSchema.parse(request), new Date())).toEqual({
    status: "INFEASIBLE",
    dropoff_unreachable: false,
    unreachable_waypoint_ids: ["m"],
  });
});
