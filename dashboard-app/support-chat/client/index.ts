export * from "./chat-identity";
export * from "./chat-participants";
export * from "./chat-query-keys";
export * from "./conversation-client";
export * from "./message-client";
export * from "./saved-replies-client";
