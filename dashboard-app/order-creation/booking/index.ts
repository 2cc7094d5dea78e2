export * from "./booking-email";
export * from "./booking-terms";
export * from "./fleet-booking";
export * from "./wrong-contact";
