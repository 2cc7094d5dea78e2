export * from "./support-auth-client";
export * from "./support-chat-launcher";
