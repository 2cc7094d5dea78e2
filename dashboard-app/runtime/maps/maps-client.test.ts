/*
 * Runs the maps calls through a desktop platform whose fake host replies with whatever `answer`
 * holds at that moment. The platform is installed before each test and removed after it, and a
 * test that expects a reply sets `answer` before it calls.
 */
import { afterEach, beforeEach, expect, it } from "vitest";
import { createDesktopPlatform } from "../hosts";
import { installDashboardPlatform } from "../platform";
import { createFakeHost } from "../testing";
import { optimizeRouteOrder, requestGeocode } from "./maps-client";
import { parseAddressComponents } from "./structured-address";

let answer: unknown;
let uninstall: () => void;
const host = createFakeHost({ answer: async () => Response.json(answer) });

beforeEach(() => {
  const platform = createDesktopPlatform({ bridge: host.bridge, embeddedStripe: false, reloadPage: () => {} });
  uninstall = installDashboardPlatform(platform);
});
afterEach(() => uninstall());

const point = { lat: 50.94, lng: 6.96 };
const waypoints = ["a", "b", "c"].map((id) => ({ id, ...point }));

// Three stops need 0, 1 and 2 once each: [0, 2, 2] repeats one, [0, 1] is too short, and [1, 2, 3]
// points past the end.
it.each([
  [[2, 0, 1], true],
  [[0, 2, 2], false],
  [[0, 1], false],
  [[1, 2, 3], false],
])("an order of three stops that reads %o is whole: %s", async (order, isWhole) => {
  answer = { status: "OK", waypoint_order: order };
  const asked = optimizeRouteOrder({ pickup: point, mode: "driving", waypoints });
  if (isWhole) expect(await asked).toEqual(answer);
  else await expect(asked).rejects.toThrow("Route optimization returned an invalid waypoint order");
});

it("passes on why there is no order of stops", async () => {
  answer = { status: "INFEASIBLE", dropoff_unreachable: false, unreachable_waypoint_ids: ["b"] };
  expect(await optimizeRouteOrder({ pickup: point, mode: "driving", waypoints })).toEqual(answer);
});

it("sends no request for a place that cannot be", async () => {
  // The host is shared by the tests here, so the count is compared with the one before the call
  // and not with zero.
  const before = host.requests.length;
  await expect(requestGeocode({ kind: "coordinates", lat: 91, lng: 7 })).rejects.toThrow();
  expect(host.requests).toHaveLength(before);
});

it("puts an address together from its parts", () => {
  // `short_name` repeats the long one unless given. Only the country has its own, and the expected
  // "DE" shows that it is the one used there.
  const part = (types: string[], long_name: string, short_name = long_name) => ({ long_name, short_name, types });
  expect(
    parseAddressComponents([
      part(["route"], "Venloer Straße"),
      part(["administrative_area_level_2"], "Kreis"),
      part(["postal_town"], " Köln "),
      part(["country", "political"], "Deutschland", "DE"),
    ]),
  ).toEqual({ street: "Venloer Straße", route: "Venloer Straße", city: "Köln", country: "DE" });
  expect(parseAddressComponents(null)).toEqual({});
});
