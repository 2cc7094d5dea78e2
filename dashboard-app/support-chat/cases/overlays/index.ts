export * from "../components/order-help-menu";
export * from "../components/support-case-sheet";
