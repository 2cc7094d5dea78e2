export * from "./components/month-select";
export * from "./data/accounting-export";
export * from "./data/driver-payments-client";
export * from "./data/earnings-statement";
export * from "./data/look-until-ready";
export * from "./data/open-workspace-work";
export * from "./rules/driver-money";
export * from "./rules/statement-period";
