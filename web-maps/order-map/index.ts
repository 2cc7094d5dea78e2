export * from "./desktop-order-map";
export * from "./desktop-order-map-payload";
export type * from "./order-map-stop";
