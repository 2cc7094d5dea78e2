export * from "./phone-photo-handoff-panel";
export * from "./photo-from-phone";
