export * from "./dashboard/support-chat-widget";
