export * from "./phone-photo-handoff-panel";
export * from "./photo-from-phone";
export * from "./profile-avatar";
export * from "./profile-photo-phone-capture";
