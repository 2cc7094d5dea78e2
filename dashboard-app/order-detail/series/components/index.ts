export * from "./series-list";
export * from "./series-sheet";
