export * from "./data/use-workspace-chat-scope";
export * from "./data/workspace-chats-query";
export { actorKeyIn } from "./rules/acting-key";
export * from "./rules/inbox-filters";
export * from "./rules/inbox-item";
