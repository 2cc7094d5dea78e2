export * from "./business-rebooking-page";
export * from "./rebooking-reference";
export * from "./recreate-order";
