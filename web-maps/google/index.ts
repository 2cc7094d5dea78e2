export * from "./driving-routes";
export * from "./google-map-view";
export * from "./google-maps-provider";
export * from "./google-order-map";
export * from "./use-compute-route";
