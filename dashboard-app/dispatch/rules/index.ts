export * from "./decode-polyline";
