export * from "../google-order-map";
