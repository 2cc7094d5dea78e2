export * from "./send-picture";
export * from "./user-profile";
