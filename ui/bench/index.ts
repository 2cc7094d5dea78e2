export * from "./bench-page";
