export * from "./accounts";
export * from "./address-check";
export * from "./customers";
export * from "./form-fields";
export * from "./header";
