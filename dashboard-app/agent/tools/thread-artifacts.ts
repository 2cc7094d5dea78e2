/*
 * Gathers what a chat has produced or received into one flat list: attachments from the user's
 * messages, and files and drafts from tool calls in the others. Outputs are parsed against schemas
 * first, so one that does not fit adds nothing and does not disturb the rest.
 */
import { agentOutputFilesSchema, type IntakeDraft, intakeDraftsResultSchema } from "#sdk/agent";
import { type AgentAttachment, type AgentOpenFile, readAgentAttachment } from "../files/agent-files";
import { type AgentMessage, type AgentToolPart, isAgentToolPart, toolNameOf } from "../turns/agent-message";

/**
 * Keys start with the message id, followed by the part's position for an attachment and by the
 * file's or draft's own id for the others.
 */
export type AgentArtifact = { key: string; messageId: string } & (
  | { kind: "file"; file: AgentAttachment }
  | { kind: "output"; file: AgentOpenFile }
  | { kind: "draft"; draft: IntakeDraft }
);

/** The files that a call has made. */
export function outputFilesOf({ state, output }: AgentToolPart): AgentOpenFile[] {
  if (state !== "output-available") return [];
  const files = agentOutputFilesSchema.safeParse(output).data?.files ?? [];
  return files.map(({ fileId, name, mediaType, sizeBytes }) => ({
    fileId,
    filename: name,
    mediaType,
    ...(sizeBytes && { sizeBytes }),
  }));
}

/** The files and drafts of a chat, in the order in which they came. */
export function collectAgentThreadArtifacts(messages: readonly AgentMessage[]): AgentArtifact[] {
  return messages.flatMap(({ id: messageId, role, parts }) =>
    parts.flatMap((part, index): AgentArtifact[] => {
      if (role === "user") {
        const file = readAgentAttachment(part);
        return file ? [{ kind: "file", key: `${messageId}-${index}`, messageId, file }] : [];
      }
      if (!isAgentToolPart(part)) return [];
      const outputs = outputFilesOf(part).map(
        (file): AgentArtifact => ({ kind: "output", key: `${messageId}-${file.fileId}`, messageId, file }),
      );
      // Only this tool's finished output is read for drafts, while files are looked for in the
      // output of each tool call.
      const result =
        toolNameOf(part) === "intake_prepare_drafts" && part.state === "output-available"
          ? intakeDraftsResultSchema.safeParse(part.output).data
          : undefined;
      const drafts = (result?.drafts ?? []).map(
        (draft): AgentArtifact => ({ kind: "draft", key: `${messageId}-${draft.id}`, messageId, draft }),
      );
      return [...outputs, ...drafts];
    }),
  );
}
