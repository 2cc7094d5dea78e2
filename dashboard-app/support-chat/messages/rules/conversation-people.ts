import { type Conversation, ConversationKind, ConversationScope } from "#sdk/gen/communications/v1/conversations_pb";
import {
  MembershipStatus,
  type Participant,
  ParticipantKind,
  ParticipantRole,
} from "#sdk/gen/communications/v1/participants_pb";
import { isPersonalName, isTrackingLinkGuest } from "./author-label";

export type ConversationSort = "order" | "direct" | "group" | "support" | "booking" | "email_review" | "other";

const SORT_OF_SCOPE: Record<ConversationScope, ConversationSort | undefined> = {
  [ConversationScope.UNSPECIFIED]: undefined,
  [ConversationScope.ORDER]: "order",
  [ConversationScope.ORG_DM]: "direct",
  [ConversationScope.ORG_GROUP]: "group",
  [ConversationScope.INTERORG_DM]: "direct",
  [ConversationScope.INTERORG_GROUP]: "group",
  [ConversationScope.SUPPORT_ESCALATION]: "support",
  [ConversationScope.SUPPORT_CASE]: "support",
  [ConversationScope.BOOKING_REQUEST]: "booking",
  [ConversationScope.EMAIL_ORDER_REVIEW]: "email_review",
};

const SORT_OF_KIND: Record<ConversationKind, ConversationSort> = {
  [ConversationKind.UNSPECIFIED]: "other",
  [ConversationKind.ORDER]: "order",
  [ConversationKind.SUPPORT]: "support",
  [ConversationKind.ESCALATION]: "support",
  [ConversationKind.DIRECT]: "direct",
  [ConversationKind.BROADCAST]: "group",
};

/** What a conversation is; older ones only say it by their kind. */
export const conversationSort = ({ scope, kind }: Pick<Conversation, "scope" | "kind">): ConversationSort =>
  SORT_OF_SCOPE[scope] ?? SORT_OF_KIND[kind] ?? "other";

const hasLeft = ({ status }: Participant) =>
  status === MembershipStatus.LEFT || status === MembershipStatus.REMOVED || status === MembershipStatus.SUSPENDED;

export const activeParticipants = ({ participants }: Pick<Conversation, "participants">): Participant[] =>
  participants.filter((participant) => !hasLeft(participant));

/** Everybody but the viewer, by any of the names under which he writes. */
export function conversationCounterparts(
  conversation: Pick<Conversation, "participants">,
  ownActorKeys: readonly string[],
): Participant[] {
  return activeParticipants(conversation).filter(({ actorKey }) => !ownActorKeys.includes(actorKey.trim()));
}

export const isSystemParticipant = ({ role, identityKind }: Participant): boolean =>
  identityKind === ParticipantKind.SYSTEM || role === ParticipantRole.SYSTEM || role === ParticipantRole.AUTOMATION;

/** Stands for somebody whom the platform does not know yet. */
export const isPlaceholderParticipant = (participant: Participant): boolean =>
  !isSystemParticipant(participant) && !isTrackingLinkGuest(participant) && !isPersonalName(participant.displayName);

/** How somebody in the dashboard sees a chat: whoever ordered the transport looks for his driver in it. */
export const workspaceViewer = (
  { participants }: Pick<Conversation, "participants">,
  ownActorKeys: readonly string[],
): "customer" | "dashboard" =>
  participants.some(({ actorKey, role }) => role === ParticipantRole.CUSTOMER && ownActorKeys.includes(actorKey.trim()))
    ? "customer"
    : "dashboard";

export const isTrue = (attribute: string | undefined): boolean => attribute?.trim().toLowerCase() === "true";

/** How much of a conversation an actor has not read. */
export function unreadCountFor({ participants }: Pick<Conversation, "participants">, actorKey: string): number {
  return participants.find((participant) => participant.actorKey.trim() === actorKey)?.unreadCount ?? 0;
}
