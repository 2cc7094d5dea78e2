export * from "./orders-dashboard-surface";
export * from "./orders-page-pieces";
