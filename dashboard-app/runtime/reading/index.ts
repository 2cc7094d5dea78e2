export * from "./not-read";
export { type Reading, readTogether } from "./read-together";
export * from "./use-list-search";
export * from "./use-or-none";
