export * from "./booking-email";
export * from "./booking-terms";
export * from "./fleet-booking";
