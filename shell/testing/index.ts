export * from "./credential-session";
export * from "./host-channels";
export * from "./secret-storage";
export * from "./temporary-folder";
export * from "./test-page";
