/*
 * Checks whether the last user message may still be sent again and returns its id, text and
 * attachments, the latter rebuilt as file parts from their file ids.
 */
import { AGENT_SESSION_FILE_PREFIX } from "#sdk/agent";
import { readAgentAttachment } from "../files/agent-files";
import { type AgentMessage, messageText } from "../turns/agent-message";
import { changingPartsOf } from "../turns/approvals-of-message";

type FilePart = Extract<AgentMessage["parts"][number], { type: "file" }>;

export type EditableTurn = { messageId: string; text: string; files: FilePart[] };

/** The user's last message, for as long as it can be rewritten or answered anew: not once something was to be changed. */
export function findEditableUserTurn(messages: readonly AgentMessage[]): EditableTurn | undefined {
  const at = messages.findLastIndex(({ role }) => role === "user");
  const message = messages[at];
  if (!message) return undefined;
  // A change that still waits for approval blocks editing just as a finished one does; a denied
  // change is the one state that leaves the message open.
  const hasChange = messages
    .slice(at + 1)
    .some((later) => changingPartsOf(later).some(({ state }) => state !== "output-denied"));
  if (hasChange) return undefined;
  const attachments = message.parts.flatMap((part) => readAgentAttachment(part) ?? []);
  // Without a file id no URL can be rebuilt, so the whole turn is refused rather than returned
  // with a file missing.
  if (attachments.some(({ fileId }) => !fileId)) return undefined;
  const files = attachments.map(
    ({ fileId, filename, mediaType }): FilePart => ({
      type: "file",
      url: `${AGENT_SESSION_FILE_PREFIX}${fileId}`,
      filename,
      mediaType,
    }),
  );
  const text = messageText(message);
  return text.trim() || files.length > 0 ? { messageId: message.id, text, files } : undefined;
}
