export * from "./components/driver-wallet-workspace";
