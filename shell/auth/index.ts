export * from "./desktop-auth-service";
