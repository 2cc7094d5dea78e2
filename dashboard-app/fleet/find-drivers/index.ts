export * from "./pages/join-requests-manager";
