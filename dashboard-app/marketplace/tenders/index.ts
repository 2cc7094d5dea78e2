export * from "./components/dispatch-tender-invitations";
export * from "./data/tender-invitation-queries";
export * from "./data/use-available-tender-invitations";
