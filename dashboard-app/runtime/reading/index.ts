export * from "./not-read";
export { type Reading, readTogether } from "./read-together";
export * from "./use-or-none";
