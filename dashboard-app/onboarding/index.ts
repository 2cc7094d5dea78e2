export * from "./accounts";
export * from "./form-fields";
