export * from "./order-repeat-picker";
export * from "./order-repeat-section";
export * from "./series-dates-preview";
export * from "./series-fields";
export * from "./series-list";
export * from "./series-sheet";
