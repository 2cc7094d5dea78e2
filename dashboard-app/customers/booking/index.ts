export * from "./booking-terms";
export * from "./fleet-booking";
