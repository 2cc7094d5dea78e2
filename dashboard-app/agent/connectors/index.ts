export * from "./components/assistant-connector-logo";
export * from "./components/connectors-section";
export * from "./data/use-assistant-connectors";
export * from "./data/use-connect-assistant-connector";
export * from "./rules/assistant-connector";
