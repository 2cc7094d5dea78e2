export * from "./iban";
