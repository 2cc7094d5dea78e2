export * from "./components/org-avatar";
export * from "./components/route-visualization";
export * from "./rules/order-route-stops";
export * from "./rules/route-progress";
