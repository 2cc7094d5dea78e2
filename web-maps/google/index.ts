// Whoever imports this knows the types of the maps service too.
/// <reference types="google.maps" preserve="true" />
export * from "./driving-routes";
export * from "./google-map-view";
export * from "./google-maps-provider";
export * from "./google-order-map";
export * from "./order-map-framing";
export * from "./use-compute-route";
export * from "./use-dashed-polyline";
export * from "./use-route-polylines";
