export * from "./consent-cookie";
export * from "./safe-local-storage";
export * from "./scrub-analytics-event";
