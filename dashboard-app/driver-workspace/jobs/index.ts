export * from "./pages/driver-jobs";
export * from "./rules/driver-acceptance";
export * from "./rules/driver-wallet-routing";
