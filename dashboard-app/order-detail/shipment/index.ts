export * from "./order-shipment";
