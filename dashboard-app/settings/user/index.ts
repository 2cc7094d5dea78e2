export * from "./user-profile";
