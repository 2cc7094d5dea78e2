export * from "./components/support-hotline";
export * from "./data/use-support-hotline";
export * from "./rules/help-workspace";
export * from "./rules/hotline";
