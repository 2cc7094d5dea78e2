export * from "./shared-order-page";
