export * from "./inbox-watch";
