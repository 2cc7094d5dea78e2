import { type IntakeDraftEdit, intakeDraftEditSchema } from "#sdk/agent";
import type { AgentMessage } from "../turns/agent-message";

/** What the user had put right in drafts, as the chat's history tells. The last word on a draft counts. */
export function intakeDraftEditsFromMessages(messages: readonly AgentMessage[]): Record<string, IntakeDraftEdit> {
  const found = messages
    .flatMap(({ parts }) => parts)
    .flatMap((part) => {
      if (part.type !== "data-intakeDraftEdits") return [];
      const { edits } = ((part as { data?: unknown }).data ?? {}) as { edits?: unknown };
      return Array.isArray(edits) ? edits : [];
    })
    .flatMap((edit) => {
      const checked = intakeDraftEditSchema.safeParse(edit);
      return checked.success ? [[checked.data.draftId, checked.data] as const] : [];
    });
  return Object.fromEntries(found);
}
