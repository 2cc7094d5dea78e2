export * from "./data/use-available-orders";
export * from "./data/use-available-orders-realtime";
export * from "./data/use-captured-orders";
export * from "./data/use-take-order";
export * from "./rules/claim-requests";
