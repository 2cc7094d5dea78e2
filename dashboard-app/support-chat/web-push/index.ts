export * from "./browser-push";
export * from "./push-messaging";
export * from "./use-browser-push";
