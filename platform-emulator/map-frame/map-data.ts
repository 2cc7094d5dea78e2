/** Degrees, longitude first, as lines on a map are written. */
export type LngLat = [longitude: number, latitude: number];

export type MapTown = { name: string; at: LngLat; radiusKm: number };

/** What the map frame draws, from the wide to the near. */
export type MapData = {
  /** All land in sight; the rest is sea. */
  land: LngLat[][];
  country: LngLat[][];
  lakes: LngLat[][];
  rivers: { name: string; widthKm: number; path: LngLat[] }[];
  motorways: { name: string; path: LngLat[] }[];
  towns: MapTown[];
  /** Corners of streets that lie at the door of somebody known. */
  doors: [corner: number, ...at: LngLat][];
  /** The larger roads, as the corners of streets and fields that they run along. */
  roads: number[][];
  streets: { name: string; corners: number[] }[];
};
