export * from "./to-csv";
