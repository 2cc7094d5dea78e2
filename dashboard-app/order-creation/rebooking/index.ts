export * from "./business-rebooking-page";

export * from "./recreate-order";
