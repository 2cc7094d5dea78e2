export * from "./host-channels";
export * from "./sender-check";
