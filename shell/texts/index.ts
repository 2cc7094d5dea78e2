export type { HostTexts, PlatformText } from "./english";
export * from "./host-language";
