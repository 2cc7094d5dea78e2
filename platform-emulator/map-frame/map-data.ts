/** Degrees, longitude first, as lines on a map are written. */
export type LngLat = [longitude: number, latitude: number];

/** What the map frame draws, from the wide to the near. */
export type MapData = {
  border: LngLat[];
  rivers: { name: string; path: LngLat[] }[];
  motorways: LngLat[][];
  towns: { name: string; at: LngLat; radiusKm: number }[];
  streets: { name: string; path: LngLat[] }[];
};
