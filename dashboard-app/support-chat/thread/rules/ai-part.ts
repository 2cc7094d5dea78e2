import type { ChatTimelineMessage } from "#app/support-chat/messages";
import { ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";

type Said = Pick<ChatTimelineMessage, "authorKind" | "authorRole" | "isAiHandoff" | "isSystem">;

/** What the AI does in a conversation: it answers, or has left it to the team. Nothing once somebody of the team has written. */
export function aiPartIn(messages: readonly Said[]): "aiAnswering" | "aiHandedOff" | undefined {
  const isOfTeam = ({ authorKind, authorRole, isSystem }: Said) =>
    !isSystem && authorKind !== "visitor" && authorRole !== ParticipantRole.DRIVER;
  const last = messages.findLast(isOfTeam);
  if (last?.isAiHandoff) return "aiHandedOff";
  return last?.authorKind === "bot" ? "aiAnswering" : undefined;
}
