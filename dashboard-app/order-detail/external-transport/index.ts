export * from "./external-assignee-card";
export * from "./external-transport-card";
