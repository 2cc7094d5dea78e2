export * from "./private-file";
export * from "./secret-storage";
export * from "./sensitive-state-store";
export * from "./storage-handlers";
