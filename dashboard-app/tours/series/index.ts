export * from "./components/series-day-tile";
export * from "./components/series-fields";
export * from "./data/series-text";
export * from "./data/use-series";
export * from "./rules";
export * from "./rules/series-resources";
