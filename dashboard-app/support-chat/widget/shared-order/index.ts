export * from "./shared-order-chat-panel";
