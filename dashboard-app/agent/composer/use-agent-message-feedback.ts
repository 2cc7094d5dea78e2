/*
 * Loads a user's ratings for one chat thread and changes them optimistically. The query holds a
 * map from message id to rating. Setting a rating runs through a change that first writes the new
 * value into that cached map and then sends it; if sending fails for good, the former value goes
 * back and the message is reported as failed.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { z } from "zod";
import { requestDashboardJson } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { type AgentMessageFeedback, agentMessageFeedbackSchema, agentMessageIdSchema } from "#sdk/agent";
import { agentThreadPath } from "../threads/thread-client";

/**
 * A message without a rating has no key here; null stands for "no rating" only in a change.
 */
export type AgentFeedbackMap = Readonly<Record<string, AgentMessageFeedback>>;

type Options = { organizationId: string; userId: string; threadId: string; isStored: boolean };
type Change = { messageId: string; value: AgentMessageFeedback | null };
/**
 * The value from before the press travels with the change, so that a failure can restore it.
 */
type Rating = Change & { before: AgentMessageFeedback | null };

const RETRY_MS = 1000;
const MAX_RETRIES = 2;
const NONE: AgentFeedbackMap = {};

/**
 * Loose entries keep their unknown fields, which readFeedback needs for its own check of each
 * rating.
 */
const listSchema = z.object({ feedback: z.array(z.looseObject({ messageId: z.string() })) });

async function readFeedback(threadId: string, signal: AbortSignal): Promise<AgentFeedbackMap> {
  const path = agentThreadPath(threadId, "/feedback");
  const { feedback } = await requestDashboardJson({ method: "GET", path, responseSchema: listSchema, signal });
  return Object.fromEntries(
    feedback.flatMap(({ messageId, ...value }) => {
      // Ratings are checked one by one, so an entry that does not fit is dropped and the others
      // still show.
      const checked = agentMessageFeedbackSchema.safeParse(value);
      return checked.success ? [[messageId, checked.data]] : [];
    }),
  );
}

/**
 * A null value becomes a DELETE without a body. An id that does not fit its schema throws before
 * any request goes out.
 */
async function sendFeedback(threadId: string, { messageId, value }: Change): Promise<void> {
  const path = agentThreadPath(threadId, `/messages/${agentMessageIdSchema.parse(messageId)}/feedback`);
  await requestDashboardJson({
    method: value ? "POST" : "DELETE",
    path,
    ...(value && { body: value, requestSchema: agentMessageFeedbackSchema }),
    responseSchema: z.looseObject({}),
  });
}

const withValue = (map: AgentFeedbackMap, { messageId, value }: Change): AgentFeedbackMap => {
  // Copies instead of deleting in place, because the map is the cached query data.
  const { [messageId]: _, ...others } = map;
  return value ? { ...others, [messageId]: value } : others;
};

/** How the user has rated the answers of a chat. A rating shows at once. */
export function useAgentMessageFeedback({ organizationId, userId, threadId, isStored }: Options) {
  const queryClient = useQueryClient();
  const queryKey = ["dispatch-agent-feedback", organizationId, userId, threadId];
  // Keeps the thread next to the message, so a failure from one chat is not shown after a switch
  // to another.
  const [failure, setFailure] = useState<{ messageId: string; threadId: string } | null>(null);
  // biome-ignore lint/plugin: an answer whose rating is unknown can be rated
  const { data = NONE } = useQuery({
    queryKey,
    queryFn: ({ signal }) => readFeedback(threadId, signal),
    enabled: isStored,
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
    meta: { silent: true },
  });

  const { mutate } = useChange({
    scope: { id: "dispatch-agent-feedback" },
    send: (change: Rating) => sendFeedback(threadId, change),
    ifUnanswered: "again",
    retry: MAX_RETRIES,
    retryDelay: RETRY_MS,
    async onMutate(change) {
      setFailure(null);
      // An older answer must not take this one's place.
      await queryClient.cancelQueries({ queryKey });
      queryClient.setQueryData<AgentFeedbackMap>(queryKey, (map = NONE) => withValue(map, change));
    },
    onError(_error, { messageId, before: value }) {
      // Restores this one message in the current map, not a snapshot of the whole map, so ratings
      // given to other messages in the meantime survive.
      queryClient.setQueryData<AgentFeedbackMap>(queryKey, (map = NONE) => withValue(map, { messageId, value }));
      setFailure({ messageId, threadId });
    },
  });

  return {
    feedback: data,
    setFeedback: (messageId: string, value: AgentMessageFeedback | null) =>
      mutate({ messageId, value, before: data[messageId] ?? null }),
    failedMessageId: failure?.threadId === threadId ? failure.messageId : null,
  };
}
