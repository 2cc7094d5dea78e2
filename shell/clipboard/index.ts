export * from "./clipboard-handler";
