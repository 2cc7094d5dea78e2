export * from "./components/case-state";
export * from "./components/order-help-menu";
export * from "./components/support-case-sheet";
export * from "./rules/support-cases";
