/*
 * Checks the rules for operating areas and for the region search without a server or a rendered
 * component. Geocoding is replaced by a mock whose calls are counted, and refused saves are played
 * by errors built by hand. The cases lean on the edges: the full list, blank names, doubles, an
 * unset declaration and short queries.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it, vi } from "vitest";
import { DispatchTimingFilter, OperatingAreaDeclarationSchema } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  addOperatingPlace,
  MAX_OPERATING_PLACES,
  OFFER_TIMING_FILTERS,
  operatingAreasErrorKey,
  operatingAreasFromDeclaration,
  removeOperatingPlace,
} from "./operating-areas";
import { buildRegionSearchRequest, geocodeOperatingPlaces } from "./region-search";

const bonn = { placeId: "bonn", label: "Bonn" };
/**
 * Filled exactly to the limit with distinct ids, so one more place can be refused for no reason
 * but the count.
 */
const full = {
  scope: "" as const,
  places: Array.from({ length: MAX_OPERATING_PLACES }, (_, id) => ({ placeId: `${id}`, label: "x" })),
};

it.each([
  { name: "the 51st place", area: full, place: bonn },
  {
    name: "a place without a name",
    area: { scope: "germany" as const, places: [] },
    place: { placeId: "a", label: " " },
  },
  {
    name: "a place that is there",
    area: { scope: "" as const, places: [bonn] },
    place: { placeId: " bonn ", label: "B" },
  },
])("leaves out $name", ({ area, place }) => {
  // Compares by reference: a refused place must hand back the very same area, not an equal copy.
  expect(addOperatingPlace(area, place)).toBe(area);
});

it("takes places instead of a whole country", () => {
  const area = addOperatingPlace({ scope: "europe", places: [] }, { placeId: " bonn", label: "Bonn " });
  expect(area).toEqual({ scope: "", places: [bonn] });
  expect(removeOperatingPlace(area, "bonn")).toEqual({ scope: "", places: [] });
});

it("reads an unset timing as all", () => {
  // Without a declaration there is no timing to match, so the fallback has to apply.
  expect(operatingAreasFromDeclaration(undefined)).toMatchObject({ offerTiming: "all", note: "" });
  const stored = create(OperatingAreaDeclarationSchema, { offerTiming: DispatchTimingFilter.SCHEDULED_ONLY });
  expect(operatingAreasFromDeclaration(stored).offerTiming).toBe("scheduled");
  expect(OFFER_TIMING_FILTERS.all).toBe(DispatchTimingFilter.ALL);
});

it("looks up each typed name once and drops doubles", async () => {
  const geocode = vi.fn(async () => ({ results: [{ place_id: "bonn", formatted_address: "Bonn" }] }));
  expect(await geocodeOperatingPlaces([" Bonn ", "x", "Bonn"], geocode)).toEqual([bonn]);
  // Three names lead to two calls, because "x" is under two characters. Both spellings of Bonn are
  // looked up, and the double goes only when the places are gathered.
  expect(geocode).toHaveBeenCalledTimes(2);
  expect(await geocodeOperatingPlaces(["Bonn"], () => Promise.reject(new Error("offline")))).toEqual([]);
});

it("searches from three letters on, and names what was refused", () => {
  // "Kö" has two letters and gives no request, while " Köln " is trimmed to four and does.
  expect(buildRegionSearchRequest("Kö", "de", "1")).toBeUndefined();
  expect(buildRegionSearchRequest(" Köln ", "de", "1")).toMatchObject({ input: "Köln", country: [], types: "regions" });
  expect(operatingAreasErrorKey(new ConnectError("", Code.Aborted))).toBe("saveError");
  expect(operatingAreasErrorKey(new ConnectError("", Code.InvalidArgument))).toBe("placeNotFound");
});
