/*
 * Keeps feedback on single answers in one snapshot that subscribers read again after each change.
 * load fills it from the service; submit shows a value before it is saved, then puts the service's
 * answer or the last confirmed value in its place. Both write to the same confirmed map, from
 * which a failed submit is rolled back. Enum numbers become string keys on the way in and numbers
 * again on the way out.
 */
import {
  type ListSupportAIFeedbackRequest,
  type ListSupportAIFeedbackResponse,
  SupportAiFeedbackRating as Rating,
  SupportAiFeedbackReason as Reason,
  type SubmitSupportAIFeedbackRequest,
  type SubmitSupportAIFeedbackResponse,
  type SupportAiFeedback,
} from "#sdk/gen/communications/v1/chat_service_pb";

const RATINGS = { up: Rating.UP, down: Rating.DOWN } as const;

/** In the order in which they are offered. */
const REASONS = {
  wrong_or_made_up: Reason.WRONG_OR_MADE_UP,
  not_helpful: Reason.NOT_HELPFUL,
  didnt_understand: Reason.DIDNT_UNDERSTAND,
  other: Reason.OTHER,
} as const;

export type AiFeedbackReason = keyof typeof REASONS;

/** What somebody thinks of one answer of the assistant. */
export type AiFeedback = {
  rating?: keyof typeof RATINGS;
  reason?: AiFeedbackReason;
  comment: string;
  resolvedConfirmed: boolean;
};

export const NO_AI_FEEDBACK: AiFeedback = { comment: "", resolvedConfirmed: false };

export type AiFeedbackState = {
  status: "idle" | "loading" | "ready" | "error";
  values: Readonly<Record<string, AiFeedback>>;
  pending: ReadonlySet<string>;
  failed: ReadonlySet<string>;
};

export type FeedbackClient = {
  listSupportAIFeedback: (
    request: Pick<ListSupportAIFeedbackRequest, "organizationId" | "conversationId">,
    options?: { signal?: AbortSignal },
  ) => Promise<Pick<ListSupportAIFeedbackResponse, "feedback">>;
  submitSupportAIFeedback: (
    request: Omit<SubmitSupportAIFeedbackRequest, "$typeName" | "$unknown">,
  ) => Promise<Pick<SubmitSupportAIFeedbackResponse, "feedback">>;
};

/**
 * Looks up the key for an enum number. A number that the table lacks, such as UNSPECIFIED, gives
 * undefined, and toValue then leaves the field out altogether.
 */
const keyOf = <Key extends string>(table: Record<Key, number>, value: number) =>
  (Object.keys(table) as Key[]).find((key) => table[key] === value);

function toValue({ rating, reason, comment, resolvedConfirmed }: SupportAiFeedback): AiFeedback {
  const ratingKey = keyOf(RATINGS, rating);
  const reasonKey = keyOf(REASONS, reason);
  return {
    ...(ratingKey && { rating: ratingKey }),
    ...(reasonKey && { reason: reasonKey }),
    comment,
    resolvedConfirmed,
  };
}

type StoreOptions = { client: FeedbackClient; organizationId: string; conversationId: string };

/** Keeps the ratings of a conversation's answers. A rating shows at once and goes back when it cannot be saved. */
export function createAiFeedbackStore({ client, organizationId, conversationId }: StoreOptions) {
  // Replaced as a whole by change and not mutated, so getSnapshot returns the same reference until
  // something has changed.
  let state: AiFeedbackState = { status: "idle", values: {}, pending: new Set(), failed: new Set() };
  const listeners = new Set<() => void>();
  // The last value per message that came from the service or was accepted by it. It is what a
  // failed submit falls back to.
  const confirmed = new Map<string, AiFeedback>();
  // Number of the newest submit per message. An older call that ends late finds a higher number
  // and leaves the snapshot alone.
  const attempts = new Map<string, number>();

  function change(fields: Partial<AiFeedbackState>): void {
    state = { ...state, ...fields };
    for (const listener of listeners) listener();
  }
  // Both helpers copy the set, because subscribers may still hold the earlier snapshot.
  const including = (ids: ReadonlySet<string>, id: string) => new Set([...ids, id]);
  const without = (ids: ReadonlySet<string>, id: string) => new Set([...ids].filter((entry) => entry !== id));

  return {
    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },

    getSnapshot: (): AiFeedbackState => state,

    async load(signal?: AbortSignal): Promise<void> {
      change({ status: "loading" });
      try {
        const request = { organizationId, conversationId };
        const { feedback } = await client.listSupportAIFeedback(request, signal && { signal });
        const values = { ...state.values };
        for (const entry of feedback) {
          confirmed.set(entry.messageId, toValue(entry));
          // While a submit for this message is under way its shown value stays; only the value to
          // fall back to is renewed.
          if (!state.pending.has(entry.messageId)) values[entry.messageId] = toValue(entry);
        }
        change({ status: "ready", values });
      } catch {
        // An aborted load is not shown as an error; the status stays "loading" until a later load
        // settles it.
        if (!signal?.aborted) change({ status: "error" });
      }
    },

    /** Tells whether it was saved. */
    async submit(messageId: string, value: AiFeedback): Promise<boolean> {
      const attempt = (attempts.get(messageId) ?? 0) + 1;
      attempts.set(messageId, attempt);
      const isLatest = () => attempts.get(messageId) === attempt;
      const settle = (shown: AiFeedback, failed: ReadonlySet<string>) => {
        if (!isLatest()) return;
        change({
          values: { ...state.values, [messageId]: shown },
          pending: without(state.pending, messageId),
          failed,
        });
      };
      change({
        values: { ...state.values, [messageId]: value },
        pending: including(state.pending, messageId),
        failed: without(state.failed, messageId),
      });
      const { rating, reason, comment, resolvedConfirmed } = value;
      try {
        // A reason goes out only with "down", and a comment only with a rating. Without a rating,
        // reason "other" and comment "slow" are sent as UNSPECIFIED and an empty comment.
        const { feedback } = await client.submitSupportAIFeedback({
          organizationId,
          conversationId,
          messageId,
          rating: rating ? RATINGS[rating] : Rating.UNSPECIFIED,
          reason: rating === "down" && reason ? REASONS[reason] : Reason.UNSPECIFIED,
          comment: rating ? comment.trim() : "",
          resolvedConfirmed,
        });
        const saved = feedback ? toValue(feedback) : value;
        // Recorded even when a newer submit is under way: if the first is saved and the second
        // then fails, the answer goes back to the first.
        confirmed.set(messageId, saved);
        settle(saved, state.failed);
        return true;
      } catch {
        settle(confirmed.get(messageId) ?? NO_AI_FEEDBACK, including(state.failed, messageId));
        return false;
      }
    },
  };
}
