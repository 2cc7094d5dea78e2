/*
 * Zod schemas for the chat list, for changes to a chat and for feedback on messages. Parsing also
 * fills gaps: a summary without attentionCount gets 1 if it has an unread response or a pending
 * approval, else 0, and the list adds these up where it has no count of its own. A patch tests its
 * title with the same normalizing function that produces the title to keep.
 */
import { z } from "zod";
import { agentThreadIdSchema } from "./identifiers";
import { AGENT_EXECUTION_MODES } from "./turn-request";

const MAX_TITLE_LENGTH = 80;
const timestamp = z.iso.datetime({ offset: true });

/** A title as it is kept: single blanks, 1 to 80 characters, nothing that cannot be seen. Null for what is none. */
export function normalizeAgentThreadTitle(text: string): string | null {
  // Line breaks and tabs become blanks here, so the later test for control characters rejects only
  // those that are not white space.
  const title = text.replace(/\s+/g, " ").trim();
  // Spreading counts code points, so an emoji of two UTF-16 units counts as one.
  const length = [...title].length;
  return length === 0 || length > MAX_TITLE_LENGTH || /\p{Cc}/u.test(title) ? null : title;
}

/** One chat in the list. */
export const agentThreadSummarySchema = z
  .looseObject({
    id: agentThreadIdSchema,
    title: z.string().max(500),
    titleCustomized: z.boolean().default(false),
    pinned: z.boolean().default(false),
    executionMode: z.enum(AGENT_EXECUTION_MODES).catch("ask"),
    lastMessagePreview: z.string().max(4000),
    createdAt: timestamp,
    updatedAt: timestamp,
    expiresAt: timestamp,
    hasUnreadResponse: z.boolean().default(false),
    pendingApprovalCount: z.int().min(0).default(0),
    attentionCount: z.int().min(0).max(1).optional(),
  })
  .transform((thread) => ({
    ...thread,
    attentionCount: thread.attentionCount ?? (thread.hasUnreadResponse || thread.pendingApprovalCount > 0 ? 1 : 0),
  }));

export type AgentThreadSummary = z.output<typeof agentThreadSummarySchema>;

/**
 * A count that comes with the list wins, even 0. Without one, three chats with 1, 0 and 1 give 2.
 */
export const agentThreadListSchema = z
  .object({ threads: z.array(agentThreadSummarySchema).max(20), attentionCount: z.int().min(0).optional() })
  .transform(({ threads, attentionCount }) => ({
    threads,
    attentionCount: attentionCount ?? threads.reduce((sum, thread) => sum + thread.attentionCount, 0),
  }));

export type AgentThreadList = z.output<typeof agentThreadListSchema>;

/**
 * A patch must change something: {} fails. The title is only tested, not rewritten, so the parsed
 * one still has its extra blanks.
 */
export const agentThreadPatchSchema = z
  .strictObject({
    pinned: z.boolean().optional(),
    title: z
      .string()
      .refine((title) => normalizeAgentThreadTitle(title) !== null)
      .optional(),
  })
  .refine(({ pinned, title }) => pinned !== undefined || title !== undefined);

export type AgentThreadPatch = z.output<typeof agentThreadPatchSchema>;

export const AGENT_FEEDBACK_REASONS = ["wrong_or_made_up", "not_helpful", "too_slow", "wrong_action", "other"] as const;

/**
 * Reason and comment go only with "down"; on "up" they fail as unknown keys.
 */
export const agentMessageFeedbackSchema = z.discriminatedUnion("rating", [
  z.strictObject({ rating: z.literal("up") }),
  z.strictObject({
    rating: z.literal("down"),
    reason: z.enum(AGENT_FEEDBACK_REASONS).nullable().optional(),
    comment: z.string().max(500).nullable().optional(),
  }),
]);

export type AgentMessageFeedback = z.output<typeof agentMessageFeedbackSchema>;
