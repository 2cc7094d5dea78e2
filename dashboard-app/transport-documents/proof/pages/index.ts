export * from "./public-proof-page";
