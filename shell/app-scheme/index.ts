export * from "./app-scheme-handler";
export * from "./content-policy";
export * from "./local-frames";
export * from "./resolve-request";
