export * from "./catalog-files";
export * from "./locales";
export * from "./merge-catalog";
export * from "./typed-number";
