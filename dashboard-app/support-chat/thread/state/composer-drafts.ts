import { registerSessionCache } from "#app/runtime";

/** What was typed and not sent, by conversation: whoever looks at another chat finds it again. */
const drafts = new Map<string, string>();

registerSessionCache(() => drafts.clear());

export const readDraft = (conversationId: string): string => drafts.get(conversationId) ?? "";

export function keepDraft(conversationId: string, text: string): void {
  if (text) drafts.set(conversationId, text);
  else drafts.delete(conversationId);
}
