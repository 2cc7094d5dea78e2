export * from "./facility-operations-page";
