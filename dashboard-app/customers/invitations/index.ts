export * from "./accept-invite-redirect";
