import type { Conversation } from "#sdk/gen/communications/v1/conversations_pb";
import { MembershipStatus } from "#sdk/gen/communications/v1/participants_pb";
import type { WorkspaceChatScope } from "../data/use-workspace-chat-scope";

/** As whom somebody takes part: himself where he does, else the desk for which he may speak. */
export function actorKeyIn(
  participants: Conversation["participants"],
  { actorKey, dispatchActorKey }: Pick<WorkspaceChatScope, "actorKey" | "dispatchActorKey">,
): string {
  const isActive = (key: string) =>
    participants.some((participant) => participant.actorKey === key && participant.status === MembershipStatus.ACTIVE);
  return !isActive(actorKey) && dispatchActorKey && isActive(dispatchActorKey) ? dispatchActorKey : actorKey;
}
