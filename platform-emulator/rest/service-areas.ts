/*
 * Describes where goods are picked up and delivered, as fixed data behind one public GET route.
 * Each area is a label for people and is tied by its id to a zone, which holds the geometry.
 * PICKUP_AREAS is gone through twice, once for the areas and once for the zones, so both lists
 * stay in step. The locale in the query chooses the texts: "en" gives English, and anything else
 * or nothing gives German.
 */
import type { ServiceAreaConfig } from "#sdk/forms";
import { type RestRoute, route } from "./rest-route";

type Words = Record<"de" | "en", string>;

/**
 * Takes kilometres and stores metres, so 45 becomes 45000. The zone's id is made from the area's,
 * as "cologne-zone".
 */
const circle = (areaId: string, lat: number, lng: number, radiusKm: number): ServiceAreaConfig["zones"][number] => ({
  id: `${areaId}-zone`,
  areaId,
  isActive: true,
  priority: 10,
  mode: "include",
  geometry: { type: "circle", center: { lat, lng }, radiusM: radiusKm * 1000 },
});

/**
 * A new entry gets both its area and its zone from this one row. The order here is the order of
 * display.
 */
const PICKUP_AREAS: [id: string, label: Words, lat: number, lng: number, radiusKm: number][] = [
  ["cologne", { de: "Köln und Bonn", en: "Cologne and Bonn" }, 50.86, 7.0, 45],
  ["dusseldorf", { de: "Düsseldorf und Niederrhein", en: "Düsseldorf and Lower Rhine" }, 51.23, 6.7, 40],
  ["ruhr", { de: "Ruhrgebiet", en: "Ruhr area" }, 51.48, 7.2, 45],
  ["rhine-main", { de: "Rhein-Main", en: "Rhine-Main" }, 50.1, 8.55, 50],
  ["lahn", { de: "Mittelhessen", en: "Central Hesse" }, 50.6, 8.6, 45],
  ["hanover", { de: "Hannover", en: "Hanover" }, 52.38, 9.74, 40],
  ["berlin", { de: "Berlin", en: "Berlin" }, 52.52, 13.4, 40],
  ["hamburg", { de: "Hamburg", en: "Hamburg" }, 53.55, 9.99, 40],
  ["munich", { de: "München", en: "Munich" }, 48.14, 11.58, 40],
];

/** The country in a few strokes, generous at the borders. */
const GERMANY = (
  [
    [54.95, 8.3],
    [54.9, 9.9],
    [54.5, 13.8],
    [53.0, 14.5],
    [51.0, 15.1],
    [50.2, 12.1],
    [48.6, 13.9],
    [47.4, 13.1],
    [47.25, 10.2],
    [47.5, 7.5],
    [49.1, 8.1],
    [49.15, 6.6],
    [50.3, 6.0],
    [51.9, 5.9],
    [53.7, 6.6],
  ] as const
).map(([lat, lng]) => ({ lat, lng }));

/**
 * The nine pickup areas take display orders 1 to 9, with the country and the island following at
 * 20 and 21. More than 19 rows in the list would run into those numbers.
 */
function serviceAreas(language: "de" | "en"): ServiceAreaConfig {
  const nationwide = { de: "Zustellung in ganz Deutschland", en: "Delivery throughout Germany" };
  const islands = { de: "Helgoland", en: "Heligoland" };
  // Zones overlap, so their priorities differ: 1 for the country, 10 for the pickup circles, 100
  // for the island. The island's circle is built like the others, and priority and mode are then
  // written over it; they must stand after the spread to take effect. The country's area has the
  // dropoff role alone, so it does not widen where goods are picked up.
  return {
    areas: [
      ...PICKUP_AREAS.map(([id, label], index) => ({
        id,
        label: label[language],
        displayOrder: index + 1,
        isActive: true,
      })),
      { id: "germany", label: nationwide[language], displayOrder: 20, isActive: true, roles: ["dropoff"] },
      { id: "islands", label: islands[language], displayOrder: 21, isActive: true },
    ],
    zones: [
      ...PICKUP_AREAS.map(([id, , lat, lng, radiusKm]) => circle(id, lat, lng, radiusKm)),
      {
        id: "germany-zone",
        areaId: "germany",
        isActive: true,
        priority: 1,
        mode: "include",
        geometry: { type: "polygon", rings: [GERMANY] },
      },
      { ...circle("islands", 54.18, 7.89, 10), priority: 100, mode: "exclude" },
    ],
    rules: { requirePickupInside: true, requireDropoffInside: true },
    introMessage: {
      de: "Wir holen in diesen Gebieten ab und liefern in ganz Deutschland:",
      en: "We pick up in these areas and deliver throughout Germany:",
    }[language],
    expandingMessage: { de: "Weitere Gebiete folgen.", en: "More areas will follow." }[language],
    showExpandingMessage: true,
    viewportFallback: { center: { lat: 51.1, lng: 9.2 }, zoom: 6 },
  };
}

/** Where the platform picks up and delivers. */
export const serviceAreaRoutes = (): RestRoute[] => [
  {
    ...route("GET", "/api/config/service-areas", ({ query }) => ({
      data: serviceAreas(query.get("locale") === "en" ? "en" : "de"),
      success: true,
    })),
    isPublic: true,
  },
];
