export * from "./booking-presentation";
