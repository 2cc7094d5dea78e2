export * from "./components/billing-statements-section";
