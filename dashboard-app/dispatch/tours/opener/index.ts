export * from "./open-tour";
