export * from "./components/payout-history";
