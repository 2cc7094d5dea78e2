export * from "./public-order-layout";
