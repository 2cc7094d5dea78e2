export * from "./endpoint-config";
