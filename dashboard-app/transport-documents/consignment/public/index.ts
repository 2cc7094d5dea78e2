export * from "./public-routes";
