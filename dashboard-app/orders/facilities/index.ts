export * from "./data/use-arrival-links";
export * from "./data/use-facility-operations";
export * from "./data/use-facility-site-form";
export * from "./rules/facility-booking";
export * from "./rules/facility-site-form";
export * from "./rules/operations-search";
