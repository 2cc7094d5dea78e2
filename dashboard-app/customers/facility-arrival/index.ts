export * from "./facility-arrival-page";
