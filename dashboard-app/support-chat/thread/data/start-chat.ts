/*
 * Begins chats and finds existing ones. startChat turns the chosen people into participants and
 * picks one of three calls: between organizations, direct, or a group within the organization.
 * findColleagueChat looks for a direct chat that is already there. useStartChat wraps startChat
 * for a form and, when an answer is lost, looks for the chat among the listed conversations, so
 * that it need not be created again.
 */
import { findListed, pagesByToken } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  type ChatConversationHandle,
  type ChatParticipantInput,
  createInterorgGroupChat,
  createOrgGroupChat,
  listChatConversations,
  memberActorKey,
  openOrgDirectConversation,
} from "#app/support-chat/client";
import { type Conversation, ConversationScope } from "#sdk/gen/communications/v1/conversations_pb";
import type { OrganizationMember } from "./use-organization-members";

/** Who begins a chat, and in which organization. */
type ChatStarter = {
  /**
   * May be undefined while it is not known; startChat then throws, and the lookups fall back to a
   * default.
   */
  organizationId: string | undefined;
  actorKey: string;
  userId: string;
  userName: string;
  userAvatarUrl: string;
};

type NewChat = {
  scope: ChatStarter;
  colleagues: readonly Pick<OrganizationMember, "userId" | "name" | "image" | "role">[];
  organizations: readonly { id: string; name: string }[];
  subject: string;
};

/**
 * Puts the user id into identityId, the field by which findColleagueChat and useStartChat later
 * recognize people. A missing image becomes an empty avatar address.
 */
export const toChatParticipant = (
  organizationId: string,
  { userId, name, image, role }: Pick<OrganizationMember, "userId" | "name" | "image" | "role">,
): ChatParticipantInput => ({
  actorKey: memberActorKey(organizationId, userId),
  identityId: userId,
  displayName: name,
  avatarUrl: image ?? "",
  attributes: { "member.role": role },
});

/** Begins a chat with a colleague, a group of them, or other organizations. */
export async function startChat(
  { scope, colleagues, organizations, subject }: NewChat,
  requestId: string,
): Promise<ChatConversationHandle> {
  const { organizationId, actorKey, userId, userName, userAvatarUrl } = scope;
  // Checked before anything is sent, as all three calls need these values.
  if (!organizationId || !actorKey || !userId) throw new Error("Only members of an organization begin chats");

  const me = { userId, name: userName, image: userAvatarUrl, role: "owner" };
  const participants = [me, ...colleagues].map((member) => toChatParticipant(organizationId, member));
  const chat = { organizationId, initiatedByActorKey: actorKey, participants };
  // Checked first, so organizations outweigh the number of colleagues: one colleague and one
  // organization make a chat between organizations, with that colleague as a participant. The own
  // organization leads the list.
  if (organizations.length > 0) {
    const organizationIds = [organizationId, ...organizations.map(({ id }) => id)];
    return createInterorgGroupChat({ ...chat, organizationIds, subject });
  }
  const [colleague] = colleagues;
  // Exactly one colleague gives a direct chat, which carries no subject. None, or two and more, go
  // on to the group below.
  if (colleague && colleagues.length === 1) {
    return openOrgDirectConversation({
      ...chat,
      requestId,
      participantAActorKey: actorKey,
      participantBActorKey: memberActorKey(organizationId, colleague.userId),
    });
  }
  return createOrgGroupChat({ ...chat, requestId, subject });
}

/** The chat that somebody has with a colleague. */
export async function findColleagueChat({ organizationId = "", actorKey }: ChatStarter, colleagueId: string) {
  // The participants are needed for the comparison by identity, and the filter leaves only direct
  // chats to look through.
  const options = { includeParticipants: true, scopeFilter: ConversationScope.ORG_DM };
  const pages = pagesByToken((cursor) => listChatConversations(organizationId, actorKey, { ...options, cursor }));
  const isWithHim = ({ participants }: Conversation) =>
    participants.some(({ identityId }) => identityId === colleagueId);
  const chat = await findListed("conversations", pages, isWithHim);
  // Gives undefined if no such chat was found, otherwise the same field that onStarted is called
  // with.
  return chat && { conversationId: chat.id };
}

/** Begins chats from a form, none of them twice: the platform would make a second group of the same people. */
export function useStartChat(scope: ChatStarter, onStarted: (conversationId: string) => void) {
  const { organizationId = "", actorKey } = scope;
  return useChange({
    send: (chat: Omit<NewChat, "scope">, requestId) => startChat({ scope, ...chat }, requestId),
    ifUnanswered: {
      async newIn() {
        const { conversations } = await listChatConversations(organizationId, actorKey, { includeParticipants: true });
        // The id is repeated as conversationId because onSuccess reads that field, whether the
        // chat came from the answer or from this list.
        return conversations.map(({ id, subject, participants }) => ({
          id,
          conversationId: id,
          subject,
          participants,
        }));
      },
      // A chat matches if its subject is the same and every chosen colleague takes part; further
      // participants do no harm. Colleagues a and b match a chat of me, a and b, but not one of me
      // and a.
      isIt: ({ subject, participants }, sent) =>
        subject === sent.subject &&
        sent.colleagues.every(({ userId }) => participants.some(({ identityId }) => identityId === userId)),
    },
    onSuccess: ({ conversationId }) => onStarted(conversationId),
  });
}
