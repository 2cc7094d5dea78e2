export * from "./route-cost-comparison";
export * from "./sortable-stop-row";
export * from "./stop-row-parts";
