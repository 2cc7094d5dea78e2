export * from "./redact-analytics";
export * from "./track-event";
