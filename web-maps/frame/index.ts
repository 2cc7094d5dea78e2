export * from "./desktop-map-frame";
export * from "./marker-collector";
export * from "./render-payload";
