export * from "./components/compliance-drawers";
export * from "./components/compliance-view";
export * from "./components/readiness-item-list";
export * from "./rules/compliance-items";
