export * from "./search-scheme";
