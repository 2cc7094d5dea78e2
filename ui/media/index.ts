export * from "./avatar";
export * from "./dashboard-image";
export * from "./initials";
export * from "./logo";
export * from "./qr-code";
export * from "./safe-image";
export * from "./safe-image-source";
export * from "./whatsapp-icon";
