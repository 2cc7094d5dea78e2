export * from "./preferences-client";
export * from "./record-lifecycle-click";
export * from "./use-whatsapp-delivery";
