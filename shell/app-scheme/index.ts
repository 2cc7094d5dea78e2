export * from "./app-scheme-handler";
export * from "./content-policy";
export * from "./resolve-request";
