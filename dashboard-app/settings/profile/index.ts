export * from "./components/profile-settings";
