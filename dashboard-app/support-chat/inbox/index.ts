export * from "./data/use-workspace-chat-scope";
export * from "./rules/inbox-filters";
export * from "./rules/inbox-item";
