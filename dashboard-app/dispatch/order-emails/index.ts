export * from "./email-intake-attachments";
export * from "./email-intake-notice";
export * from "./inbox-event-card";
export * from "./intake-labels";
export * from "./tour-cancellation-card";
export * from "./tour-change-card";
export * from "./tour-change-lines";
