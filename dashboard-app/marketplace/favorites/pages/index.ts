export * from "./favorites-page";
