export * from "./tms-checkout-page";
