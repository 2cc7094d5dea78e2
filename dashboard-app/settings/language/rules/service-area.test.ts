/*
 * Checks the two rules without rendering: which words win between configuration and catalog, and
 * which zones become pins and outline.
 */
import { expect, it } from "vitest";
import type { ServiceAreaConfig } from "#sdk/forms";
import { serviceAreaMap } from "./service-area-map";
import { serviceAreaTexts } from "./service-area-texts";

/**
 * The areas stand out of order on purpose, so that the sorting by displayOrder shows in the
 * result.
 */
const config: ServiceAreaConfig = {
  areas: [2, 1, 3].map((order) => ({ id: `${order}`, label: `Area ${order}`, displayOrder: order, isActive: true })),
  zones: [],
  rules: { requirePickupInside: true, requireDropoffInside: true },
};
const catalog = { areas: ["Cologne"], intro: "We drive here:", expanding: "More soon" };

// The catalog goes in as the fallback each time, so a row expecting it unchanged proves that null,
// empty lists and blank texts all give way to it.
it.each([
  ["nothing known", null, catalog],
  ["no areas", { ...config, areas: [] }, catalog],
  ["areas in their order", config, { ...catalog, areas: ["Area 1", "Area 2", "Area 3"] }],
  ["blank texts", { ...config, areas: [], introMessage: "  ", expandingMessage: " " }, catalog],
  [
    "a note that is switched off",
    { ...config, areas: [], introMessage: "Here:", expandingMessage: "Hamburg", showExpandingMessage: false },
    { ...catalog, intro: "Here:", expanding: "" },
  ],
])("tells of service areas: %s", (_name, known, texts) => {
  expect(serviceAreaTexts(known, catalog)).toEqual(texts);
});

it("pins every active zone and outlines the first polygon", () => {
  const zone = (geometry: ServiceAreaConfig["zones"][number]["geometry"], isActive = true) => ({
    id: "zone",
    areaId: "area",
    priority: 1,
    mode: "include",
    isActive,
    geometry,
  });
  const [a, b, c] = [1, 2, 3].map((lat) => ({ lat, lng: 7 })) as [Point, Point, Point];
  const circle = (center: Point) => ({ type: "circle" as const, center, radiusM: 1000 });
  const zones = [
    zone(circle({ lat: 0, lng: 0 })),
    zone(circle(b)),
    zone(circle(c), false),
    zone({ type: "polygon", rings: [[a, b, c]] }),
    zone({ type: "polygon", rings: [[c, b]] }),
  ];
  const { markers, routePath, fitToContent } = serviceAreaMap({ ...config, zones });
  // The circle at 0, 0 yields no pin and the inactive one at c is skipped. The polygons are pinned
  // at their first points, a and c.
  expect(markers?.map(({ position }) => position)).toEqual([b, a, c]);
  // The second polygon has only two points and comes too late, as the outline is already set.
  expect(routePath).toEqual([a, b, c, a]);
  expect(fitToContent).toBe(true);
});

type Point = { lat: number; lng: number };
