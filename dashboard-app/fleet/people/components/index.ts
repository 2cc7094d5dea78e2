export * from "./fleet-join-link-panel";
export * from "./fleet-join-requests";
export * from "./person-detail-drawer";
export * from "./person-detail-skeleton";
export * from "./phone-invite-form";
