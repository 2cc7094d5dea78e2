export * from "./components/profile-photo";
export * from "./components/profile-settings";
