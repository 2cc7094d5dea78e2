export * from "./components/marketplace-statements";
export * from "./data/use-accounting-export";
