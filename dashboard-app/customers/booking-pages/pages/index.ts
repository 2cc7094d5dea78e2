export * from "./fleet-booking-embeds";
export * from "./fleet-booking-pages";
export * from "./fleet-direct-orders";
