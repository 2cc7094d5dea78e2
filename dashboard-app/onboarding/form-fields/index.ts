export * from "./organization-fields";
