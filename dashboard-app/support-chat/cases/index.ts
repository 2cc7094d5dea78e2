export * from "./components/case-state";
export * from "./rules/support-cases";
