export * from "./path";
export * from "./position-smoothing";
