export * from "./app-scheme-handler";
export * from "./content-policy";
export * from "./local-map-frame";
export * from "./resolve-request";
