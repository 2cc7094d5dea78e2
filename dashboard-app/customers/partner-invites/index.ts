export * from "./partner-invite-page";
export * from "./partner-invite-paths";
