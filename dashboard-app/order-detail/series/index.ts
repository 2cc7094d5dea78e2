export * from "./data/series-text";
export * from "./data/use-series";
export * from "./rules";
export * from "./rules/series-resources";
