export * from "./support-composer";
export * from "./support-error-card";
export * from "./support-people";
export * from "./support-storage";
export * from "./thread-view";
export * from "./typing-dots";
export * from "./use-support-chat-connection";
export * from "./use-support-composer";
