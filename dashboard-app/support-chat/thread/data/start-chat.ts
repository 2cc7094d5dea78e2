import {
  type ChatConversationHandle,
  type ChatParticipantInput,
  createInterorgGroupChat,
  createOrgGroupChat,
  memberActorKey,
  openOrgDirectConversation,
} from "#app/support-chat/client";
import type { OrganizationMember } from "./use-organization-members";

/** Who begins a chat, and in which organization. */
type ChatStarter = {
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

/** Why a chat could not begin, as a text below `dashboardInbox.newChat`. */
export class NewChatError extends Error {
  constructor(readonly textKey: "createError" | "subjectRequired") {
    super(textKey);
  }
}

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
export async function startChat({
  scope,
  colleagues,
  organizations,
  subject,
}: NewChat): Promise<ChatConversationHandle> {
  const { organizationId, actorKey, userId, userName, userAvatarUrl } = scope;
  const recipientCount = colleagues.length + organizations.length;
  if (!organizationId || !actorKey || !userId || recipientCount === 0) throw new NewChatError("createError");
  const named = subject.trim();
  if (recipientCount > 1 && !named) throw new NewChatError("subjectRequired");

  const me = { userId, name: userName, image: userAvatarUrl, role: "owner" };
  const participants = [me, ...colleagues].map((member) => toChatParticipant(organizationId, member));
  const chat = { organizationId, initiatedByActorKey: actorKey, participants };
  if (organizations.length > 0) {
    const organizationIds = [organizationId, ...organizations.map(({ id }) => id)];
    return createInterorgGroupChat({ ...chat, organizationIds, subject: named || (organizations[0]?.name ?? "") });
  }
  const [colleague] = colleagues;
  if (colleague && colleagues.length === 1) {
    return openOrgDirectConversation({
      ...chat,
      participantAActorKey: actorKey,
      participantBActorKey: memberActorKey(organizationId, colleague.userId),
    });
  }
  return createOrgGroupChat({ ...chat, subject: named });
}
