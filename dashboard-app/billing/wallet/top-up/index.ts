export * from "./wallet-top-up-drawer";
