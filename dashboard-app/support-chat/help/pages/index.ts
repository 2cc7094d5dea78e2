export * from "./support-home-page";
