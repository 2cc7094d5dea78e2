export * from "./correlation";
export * from "./persistence-scope";
export * from "./sensitive-state-storage";
export * from "./session-bound-storage";
export * from "./session-clean-up";
export * from "./session-snapshot-cache";
export * from "./session-transition-queue";
