export * from "./chat-events";
export * from "./frames";
export * from "./protocol";
export * from "./topics";
