export { useSearchValues } from "#app/runtime/search";
export * from "./schemes";
