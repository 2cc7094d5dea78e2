export * from "./driver-on-map";
export * from "./driver-presence";
export * from "./location-freshness";
