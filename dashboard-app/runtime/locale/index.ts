export * from "./growing-texts";
export * from "./intl-provider";
export * from "./load-catalog";
export * from "./resolve-locale";
