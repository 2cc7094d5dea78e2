export * from "./orders-dashboard-surface";
