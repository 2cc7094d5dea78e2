export * from "./credential-session";
export * from "./secret-storage";
export * from "./temporary-folder";
