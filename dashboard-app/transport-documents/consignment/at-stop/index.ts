export * from "./stop-note";
