export * from "./components/dispatch-tender-invitations";
export { TenderInvitationList } from "./components/tender-list";
export {
  invalidateTenderInvitationsForNotification,
  TenderInvitationsAwaitingCount,
  tenderInvitationKeys,
  tenderInvitationsQueryOptions,
  useTenderInvitationsAwaitingCount,
} from "./data/tender-invitation-queries";
export * from "./data/use-available-tender-invitations";
