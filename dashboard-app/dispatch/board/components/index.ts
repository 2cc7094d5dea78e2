export * from "./carrier-engagement-line";
export * from "./dispatch-driver-list-item";
export * from "./dispatch-filter-chip";
export * from "./dispatch-map";
export * from "./dispatch-order-card-frame";
export * from "./virtualized-card-list";
