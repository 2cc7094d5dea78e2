export * from "./data/use-workspace-chat-scope";
export * from "./data/workspace-chats-query";
export * from "./rules/inbox-filters";
export * from "./rules/inbox-item";
