export * from "./engagement-thread";
export * from "./join-request-card";
export * from "./join-request-detail-drawer";
