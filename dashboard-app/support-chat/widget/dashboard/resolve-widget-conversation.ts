import { getChatConversation, openOrderConversation } from "#app/support-chat/client";
import type { WorkspaceChatScope } from "#app/support-chat/inbox";
import type { Conversation } from "#sdk/gen/communications/v1/conversations_pb";
import { MembershipStatus } from "#sdk/gen/communications/v1/participants_pb";
import type { WorkspaceChatTarget } from "../session";

type Scope = Pick<WorkspaceChatScope, "organizationId" | "actorKey" | "dispatchActorKey">;

/** As whom somebody takes part: himself where he does, else the desk for which he may speak. */
export function actorKeyIn(
  participants: Pick<Conversation, "participants">["participants"],
  { actorKey, dispatchActorKey }: Pick<Scope, "actorKey" | "dispatchActorKey">,
): string {
  const isActive = (key: string) =>
    participants.some((participant) => participant.actorKey === key && participant.status === MembershipStatus.ACTIVE);
  return !isActive(actorKey) && dispatchActorKey && isActive(dispatchActorKey) ? dispatchActorKey : actorKey;
}

/** Finds the conversation that the widget shall show, and as whom the user writes in it. */
export async function resolveWidgetConversation(target: WorkspaceChatTarget, scope: Scope, signal?: AbortSignal) {
  const { organizationId, actorKey } = scope;
  if (!organizationId) throw new Error("Organization is required to load chat");
  const conversationId =
    "conversationId" in target
      ? target.conversationId
      : (await openOrderConversation(target.orderId, organizationId, actorKey, signal && { signal })).conversationId;
  const options = { includeParticipants: true, ...(signal && { signal }) };
  const conversation = await getChatConversation(conversationId, organizationId, options);
  return { conversationId, actorKey: actorKeyIn(conversation?.participants ?? [], scope) };
}
