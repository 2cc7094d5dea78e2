/*
 * Pins the small formatting helpers with worked values: picture addresses, distances, order
 * counts, names, organization metadata and countries. Each helper is called directly and nothing
 * is shared between tests but two sample addresses.
 */
import { describe, expect, it } from "vitest";
import { resolveAvatarImageUrl } from "./avatar-image-url";
import { getCountryName, getCountryOptions, normalizeCountryCode } from "./countries";
import {
  assignmentCountFor,
  countAssignmentsByPerson,
  estimateDriveMinutes,
  formatDistance,
  haversineKm,
} from "./distance";
import { initials, titleCase } from "./names";
import { normalizeBrandColor, parseJsonObject, readMetadataAddress, sameJson } from "./organization-metadata";

const uploaded = "https://images.trovela.example/a1/trovelaavatar";
const google = "https://lh3.googleusercontent.com/a/x_y";

// Google pictures are asked for at twice the shown size, held between 32 and 512: 24 gives 48, 10
// gives 20 and so 32, 400 gives 800 and so 512. An uploaded picture changes to its small variant
// only up to 96 pixels.
it.each([
  [`${uploaded}lg`, 40, uploaded],
  [`${uploaded}lg`, 120, `${uploaded}lg`],
  [`${google}=s96-c`, 24, `${google}=s48-c`],
  [google, 10, `${google}=s32-c`],
  [`${google}=w9`, 400, `${google}=s512-c`],
  [" https://cdn.example/a.png ", 40, "https://cdn.example/a.png"],
  ["/a.png", 40, "/a.png"],
  [" ", 40, null],
])("picture %s at %d pixels", (address, pixels, resolved) => {
  expect(resolveAvatarImageUrl(address, pixels)).toBe(resolved);
});

it("says how far it is", () => {
  // One degree of latitude is about 111.2 km.
  expect(haversineKm(50, 7, 51, 7)).toBeCloseTo(111.2, 1);
  // Over the pole.
  expect(haversineKm(60, 0, 60, 180)).toBeCloseTo(6671.7, 1);
  expect([0.35, 1, 12.44].map(formatDistance)).toEqual(["350m", "1.0km", "12.4km"]);
  // At 25 km an hour, 0.1 km takes 0.24 minutes, which is raised to 1. The arrow function matters:
  // a bare `map(estimateDriveMinutes)` would pass the index as the speed.
  expect([0.1, 10, undefined, Number.NaN].map((km) => estimateDriveMinutes(km))).toEqual([1, 24, null, null]);
});

it("counts a driver's orders under either id", () => {
  // Gives u1 = 1, m1 = 2 and u2 = 1: the empty user id is skipped, and an order that names u2
  // twice counts once. The driver u9 has no count of its own and so gets that of m1.
  const counts = countAssignmentsByPerson([
    { assignment: { driverUserId: "u1", memberId: "m1" } },
    { assignment: { driverUserId: "", memberId: "m1" } },
    { assignment: { driverUserId: "u2", memberId: "u2" } },
    {},
  ]);
  const drivers = [{ userId: "u1", memberId: "m1" }, { userId: "u9", memberId: "m1" }, { userId: "u2" }, {}];
  expect(drivers.map((driver) => assignmentCountFor(driver, counts))).toEqual([1, 2, 1, 0]);
});

it("writes names", () => {
  expect(["in_transit  now", "", undefined].map(titleCase)).toEqual(["In Transit Now", "", ""]);
  // Only the first two words count, and a missing name gives "TR".
  expect(["jana marie hoffmann", " Öz", "", null].map(initials)).toEqual(["JM", "Ö", "TR", "TR"]);
});

describe("organization metadata", () => {
  it.each([[{ a: 1 }], ['{"a":1}']])("%j is read", (value) => expect(parseJsonObject(value)).toEqual({ a: 1 }));
  it.each([["[1]"], ["{"], [[1]], [null], [3]])("%j counts as empty", (value) => {
    expect(parseJsonObject(value)).toEqual({});
  });

  it("fills in for what is missing", () => {
    expect(readMetadataAddress('{"address":{"street":"Weg 1","city":7}}')).toEqual({
      street: "Weg 1",
      city: "",
      postalCode: "",
      country: "",
    });
    expect([" #1D4ED8 ", "#fff", 7].map(normalizeBrandColor)).toEqual(["#1d4ed8", "", ""]);
    expect(sameJson(undefined, {})).toBe(true);
  });
});

it("names countries in the user's language", () => {
  const { preferred, others } = getCountryOptions("de");
  expect(preferred[0]).toEqual({ code: "DE", name: "Deutschland" });
  // "Ägypten" stands among the A's; sorting by character code would put it after Z.
  expect(others.map(({ name }) => name).slice(0, 3)).toEqual(["Afghanistan", "Ägypten", "Ålandinseln"]);
  expect(getCountryName("AT", "en")).toBe("Austria");
  expect([" de ", "XX", undefined].map(normalizeCountryCode)).toEqual(["DE", undefined, undefined]);
});
