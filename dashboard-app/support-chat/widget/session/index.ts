export * from "./support-chat-provider";
export * from "./support-operations";
export * from "./support-session";
export * from "./workspace-chats";
