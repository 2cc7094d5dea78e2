export * from "./attachment-tile";
export * from "./chat-message-list";
export * from "./chat-tones";
export * from "./message-bubble";
export * from "./message-labels";
export * from "./order-context-heading";
export * from "./use-chat-scroll";
