export * from "./place-order-page";
