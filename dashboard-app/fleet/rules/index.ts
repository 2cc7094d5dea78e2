export * from "./location-freshness";
