/*
 * Turns a target, either a conversation or an order, into a conversation id and the key under
 * which the user writes there. An order's chat is opened first through the function passed in.
 */
import type { WorkspaceConversationTarget } from "#app/runtime/support-widget";
import { getChatConversation } from "#app/support-chat/client";
import { actorKeyIn, type WorkspaceChatScope } from "#app/support-chat/inbox";

type Scope = Pick<WorkspaceChatScope, "organizationId" | "actorKey" | "dispatchActorKey">;

/** Finds the conversation that the widget shall show, and as whom the user writes in it. */
export async function resolveWidgetConversation(
  target: WorkspaceConversationTarget,
  scope: Scope,
  openOrderChat: (orderId: string) => Promise<{ conversationId: string }>,
  signal?: AbortSignal,
) {
  const { organizationId } = scope;
  // Checked first, so that no order chat is opened without an organization.
  if (!organizationId) throw new Error("Organization is required to load chat");
  const conversationId =
    "conversationId" in target ? target.conversationId : (await openOrderChat(target.orderId)).conversationId;
  const options = { includeParticipants: true, ...(signal && { signal }) };
  // The participants are asked for because `actorKeyIn` picks the user's key from them. If no
  // conversation comes back, it gets an empty list.
  const conversation = await getChatConversation(conversationId, organizationId, options);
  return { conversationId, actorKey: actorKeyIn(conversation?.participants ?? [], scope) };
}
