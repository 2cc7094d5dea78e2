export * from "./components/conversation-thread";
export * from "./components/inbox-avatar";
export * from "./components/inbox-thread-header";
export * from "./components/member-picker";
export * from "./data/load-inbox-thread";
export * from "./data/start-chat";
export * from "./data/use-organization-members";
