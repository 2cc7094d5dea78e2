export * from "./components/fleet-customer-portal-gate";
export * from "./data/fleet-booking-pages";
export * from "./data/use-fleet-booking-page";
export * from "./presentation";
export * from "./rules/booking-page-config";
export * from "./rules/booking-page-draft";
export * from "./rules/booking-page-settings";
