export * from "./support-chat-panel";
export * from "./use-support-conversation-list";
