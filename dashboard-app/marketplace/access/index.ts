export * from "./rules/access-pages";
export * from "./rules/access-summary";
