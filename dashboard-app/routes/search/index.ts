export * from "./schemes";
export { type SearchValues, useSearchValues } from "./search-scheme";
