export * from "./components/change-identifier-dialog";
export * from "./components/profile-settings";
