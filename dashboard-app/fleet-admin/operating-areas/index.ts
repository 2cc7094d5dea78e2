export * from "./components/operating-area-field";
export * from "./components/operating-areas-settings";
export * from "./data/operating-areas-api";
export * from "./rules/operating-areas";
export * from "./rules/region-search";
export * from "./state/use-operating-area-scope";
export * from "./state/use-operating-areas-draft";
export * from "./state/use-place-search";
