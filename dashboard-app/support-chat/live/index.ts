export * from "./chat-events";
export * from "./watch-chats";
