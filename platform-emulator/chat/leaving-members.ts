/*
 * Takes a leaving user out of the order chats where he sat for one company and puts that company's
 * owners in his place. Nothing is published here.
 */
import { ConversationScope } from "#sdk/gen/communications/v1/conversations_pb";
import type { Backend } from "../backend";
import { ownersOf } from "../orders/orderers";
import { newParticipant, userKey } from "./chat-people";

/** Whoever leaves a company leaves its orders' chats to the owners: a driver's question must reach somebody. */
export function handOverChats(
  backend: Pick<Backend, "store" | "accounts" | "clock">,
  userId: string,
  organizationId: string,
): void {
  const left = userKey(userId);
  for (const conversation of backend.store.conversations.list()) {
    const place = conversation.participants.find(
      (participant) => participant.actorKey === left && participant.organizationId === organizationId,
    );
    if (!place || conversation.scope !== ConversationScope.ORDER) continue;
    const others = conversation.participants.filter((participant) => participant !== place);
    // Owners already in the chat are skipped: with owners A and B and participants A and the
    // leaver, only B is added, in the leaver's role. If ownersOf still named the leaver, he would
    // come straight back.
    const heirs = ownersOf(backend, organizationId)
      .filter((id) => others.every(({ actorKey }) => actorKey !== userKey(id)))
      .map((id) =>
        newParticipant(backend, conversation.id, organizationId, { actorKey: userKey(id), role: place.role }),
      );
    conversation.participants = [...others, ...heirs];
  }
}
