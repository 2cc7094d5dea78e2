// Whoever imports this knows the types of the maps service too.
/// <reference types="google.maps" preserve="true" />
export * from "./avatar-marker";
export * from "./circle-marker";
export * from "./driver-marker";
export type * from "./marker-clusterer";
export type * from "./marker-content";
export type { AdvancedMarkerSpec } from "./marker-layer";
export * from "./marker-library";
export * from "./tween-position";
export * from "./use-advanced-markers";
export * from "./vehicle-marker";
