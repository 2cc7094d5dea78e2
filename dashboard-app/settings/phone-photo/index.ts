export * from "./phone-photo-handoff-panel";
