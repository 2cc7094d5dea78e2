export * from "./components/payout-bank-details";
export * from "./components/platform-terms-acceptance";
export * from "./components/platform-terms-drawer";
export * from "./components/platform-terms-link";
export * from "./components/workspace-payout-bank-details";
export * from "./data/use-platform-terms-acceptance";
export * from "./rules/bank-form";
export * from "./rules/platform-terms";
