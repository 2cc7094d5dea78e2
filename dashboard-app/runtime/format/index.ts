export { type CsvCell, toCsv } from "#sdk/csv";
export * from "./avatar-image-url";
export * from "./countries";
export * from "./csv-import";
export * from "./distance";
export * from "./names";
export * from "./organization-metadata";
