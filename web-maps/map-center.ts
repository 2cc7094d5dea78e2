import type { DesktopMapPosition } from "#sdk/map-frame";

/** Where maps begin as long as nothing better is known: in Cologne. */
export const DEFAULT_MAP_CENTER: Readonly<DesktopMapPosition> = Object.freeze({ lat: 50.9367, lng: 6.9578 });
