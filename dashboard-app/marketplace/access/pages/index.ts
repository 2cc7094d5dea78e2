export * from "./platform-access-page";
