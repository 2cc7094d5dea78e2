export * from "./components/shipment-notification-card";
export * from "./components/shipment-notification-form";
export * from "./data/shipment-notification-client";
export * from "./rules/address-list";
export * from "./rules/profile-form";
export * from "./rules/profile-refusal";
