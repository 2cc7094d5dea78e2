export * from "./components/payout-history";
export * from "./data/workspace-payouts";
export * from "./rules/payout-view";
