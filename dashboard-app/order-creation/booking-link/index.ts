export * from "./account-booking-screen";
export * from "./booking-handoff";
