/*
 * Checks where an organization's map begins by running the resolver against a fake host instead of
 * the maps service. The host records every request body in `asked`, answers geocoding with the
 * point 2, 2 and other requests with whatever `details` holds, so the center found tells which
 * lookup gave it. Both variables start afresh before each test, while the platform is installed
 * once and uninstalled at the end.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from "vitest";
import { createDesktopPlatform } from "../hosts";
import { installDashboardPlatform } from "../platform";
import { createFakeHost } from "../testing";
import { resolveOrganizationMapCenter } from "./organization-map-center";

let uninstall: () => void;
let asked: unknown[];
let details: unknown;

const place = (lat: number, lng: number) => ({ geometry: { location: { lat, lng } } });
const host = createFakeHost({
  async answer({ path, body }) {
    // Bodies arrive as bytes, so they are decoded and parsed before they can be compared with the
    // expected objects.
    asked.push(JSON.parse(new TextDecoder().decode(body)));
    return Response.json(path.endsWith("geocode") ? { status: "OK", results: [place(2, 2)] } : details);
  },
});

beforeAll(() => {
  uninstall = installDashboardPlatform(
    createDesktopPlatform({ bridge: host.bridge, embeddedStripe: false, reloadPage: () => {} }),
  );
});
afterAll(() => uninstall());
beforeEach(() => {
  asked = [];
  details = { status: "OK", result: place(1, 1) };
});

const geocode = (address: string, more = {}) => ({ kind: "address", address, language: "de", ...more });

// A saved 0, 0 wins over the place id beside it, while a latitude without a longitude is passed
// over. The listed requests also show that skipped sources were not asked.
it.each([
  { name: "saved position", address: { latitude: 0, longitude: 0, placeId: "p" }, center: [0, 0], requests: [] },
  {
    name: "place",
    address: { latitude: 5, placeId: " p ", city: "Köln" },
    center: [1, 1],
    requests: [{ placeId: "p", language: "de" }],
  },
  {
    name: "parts, with a country in words",
    address: { street: "Ring 1", postalCode: "50667", city: "Köln", country: "Deutschland" },
    center: [2, 2],
    requests: [geocode("Ring 1, 50667 Köln, Deutschland")],
  },
  {
    name: "parts, with a country's code",
    address: { postalCode: "50667", country: "de" },
    center: [2, 2],
    requests: [geocode("50667, de", { country: "de" })],
  },
  { name: "short text", address: { city: "Au" }, addressLine: "  ", center: null, requests: [] },
  { name: "line", address: {}, addressLine: "Ring 1, Köln", center: [2, 2], requests: [geocode("Ring 1, Köln")] },
  { name: "absence", address: undefined, center: null, requests: [] },
])("begins where the address's $name says", async ({ address, addressLine, center, requests }) => {
  const found = await resolveOrganizationMapCenter({ metadata: { address, addressLine } }, "de");
  expect(found && [found.lat, found.lng]).toEqual(center);
  expect(asked).toEqual(requests);
});

it("asks for the address's text when its place has no position, and fails with a failing service", async () => {
  const organization = { metadata: { address: { placeId: "p", city: "Köln" } } };
  // Without a result there is no position, so "Köln", with four characters just long enough, is
  // geocoded to 2, 2.
  details = { status: "NOT_FOUND" };
  expect(await resolveOrganizationMapCenter(organization, "de")).toEqual({ lat: 2, lng: 2 });
  // A result that is not an object has to reject, not fall back to the text.
  details = { result: 7 };
  await expect(resolveOrganizationMapCenter(organization, "de")).rejects.toThrow();
});
