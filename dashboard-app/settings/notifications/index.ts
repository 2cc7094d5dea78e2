export * from "./components/notification-section";
