export * from "./credential-fetch";
