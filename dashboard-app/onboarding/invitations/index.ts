export * from "./pages/accept-invitation-page";
export * from "./pages/accept-invite-redirect";
