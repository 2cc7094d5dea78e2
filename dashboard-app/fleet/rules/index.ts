export * from "./driver-presence";
export * from "./location-freshness";
