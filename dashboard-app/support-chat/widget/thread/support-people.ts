/*
 * Decides which name, picture and kind to show for the other side of a support conversation. The
 * first rule that fits wins: the participant the conversation is assigned to, then the human agent
 * who wrote last, then the assistant if it answers first and has not handed over, and at last the
 * team as a whole. The functions are pure and work on participants and messages alone.
 */
import type { ChatTimelineMessage } from "#app/support-chat/messages";
import type { Conversation } from "#sdk/gen/communications/v1/conversations_pb";
import {
  MembershipStatus,
  type Participant,
  ParticipantKind,
  ParticipantRole,
} from "#sdk/gen/communications/v1/participants_pb";

/** Whom a user talks to: the assistant, somebody of the team, or the team as a whole. */
export type SupportCounterpart = { name: string; avatarUrl: string; kind: "bot" | "agent" | "team" };

/** Under which name a user writes in a conversation with support. */
export const supportActorKey = ({ participants }: Pick<Conversation, "participants">, userId: string): string =>
  participants.find(({ identityId }) => identityId === userId)?.actorKey || `user:${userId}`;

/**
 * Either sign is enough: a participant with the role of automation counts as an assistant even if
 * its kind is not bot.
 */
export const isAiParticipant = ({ identityKind, role }: Pick<Participant, "identityKind" | "role">): boolean =>
  identityKind === ParticipantKind.BOT || role === ParticipantRole.AUTOMATION;

/** People who left, other customers and the platform itself are nobody to talk to. */
const isExcluded = ({ status, role, identityKind }: Participant): boolean =>
  status === MembershipStatus.LEFT ||
  status === MembershipStatus.REMOVED ||
  role === ParticipantRole.CUSTOMER ||
  role === ParticipantRole.SYSTEM ||
  identityKind === ParticipantKind.SYSTEM;

type Talk = {
  participants: readonly Participant[];
  assignedToActorKey: string;
  /** Oldest first. */
  messages: readonly ChatTimelineMessage[];
  /**
   * Keeps the user himself from being taken for his own counterpart, both among participants and
   * among authors.
   */
  ownActorKey: string;
  aiFirstResponder: boolean;
  fallbackAgentName: string;
  fallbackAiName: string;
};

export function resolveSupportCounterpart(talk: Talk): SupportCounterpart {
  const { participants, assignedToActorKey, messages, ownActorKey, fallbackAgentName, fallbackAiName } = talk;
  const others = participants.filter((participant) => !isExcluded(participant) && participant.actorKey !== ownActorKey);
  // Searched among the others only, so an assigned person who has left is passed over and the next
  // rule applies. An empty key means nobody is assigned.
  const assigned = assignedToActorKey && others.find(({ actorKey }) => actorKey === assignedToActorKey);
  if (assigned) {
    const isBot = isAiParticipant(assigned);
    return {
      name: assigned.displayName || (isBot ? fallbackAiName : fallbackAgentName),
      avatarUrl: assigned.avatarUrl,
      kind: isBot ? "bot" : "agent",
    };
  }
  // The list runs from old to new, so the search goes from its end. Messages with a local status
  // are skipped.
  const last = messages.findLast(
    ({ isSystem, localStatus, actorKey, authorKind }) =>
      !isSystem && !localStatus && actorKey !== ownActorKey && authorKind === "agent",
  );
  if (last) {
    // The author may have left since and be missing here; name and picture then come from the
    // message itself.
    const author = others.find(({ actorKey }) => actorKey === last.actorKey);
    return {
      name: author?.displayName || last.author || fallbackAgentName,
      avatarUrl: author?.avatarUrl || last.avatarUrl,
      kind: "agent",
    };
  }
  // One handoff anywhere in the loaded messages is enough to stop showing the assistant by this
  // rule. An assignment to it, checked above, still counts.
  const isHandedOff = messages.some(({ isAiHandoff }) => isAiHandoff);
  const assistant = talk.aiFirstResponder && !isHandedOff ? others.find(isAiParticipant) : undefined;
  if (assistant) {
    return { name: assistant.displayName || fallbackAiName, avatarUrl: assistant.avatarUrl, kind: "bot" };
  }
  return { name: fallbackAgentName, avatarUrl: "", kind: "team" };
}
