export * from "./order-chat-button";
export * from "./use-order-chat";
