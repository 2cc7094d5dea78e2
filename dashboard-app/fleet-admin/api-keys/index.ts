export * from "./components/api-keys-section";
