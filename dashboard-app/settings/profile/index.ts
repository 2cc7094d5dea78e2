export * from "./components/profile-photo-phone-capture";
export * from "./components/profile-settings";
