export * from "./data/public-booking-page-query";
export * from "./pages/booking-card";
export * from "./pages/public-fleet-booking-page";
