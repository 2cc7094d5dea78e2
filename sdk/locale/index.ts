export * from "./catalog-files";
export * from "./join-facts";
export * from "./locales";
export * from "./merge-catalog";
export * from "./typed-number";
export * from "./typed-phone";
