/*
 * Offers renaming, pinning and deleting of chats, and keeps the cached list in step with the
 * server. Renaming and pinning write the expected record into the list before they send, then
 * replace it with the server's answer, or with the earlier record on failure. Deleting waits for
 * the server before it touches the list. All of them leave the query cache as the one place that
 * holds the list.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useMemo } from "react";
import { DashboardApiError } from "#app/runtime";
import { shows, useChange } from "#app/runtime/changes";
import type { AgentThreadList, AgentThreadPatch, AgentThreadSummary } from "#sdk/agent";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { deleteAgentThread, isAgentThreadDeleted, listAgentThreads, updateAgentThread } from "./thread-client";
import { type AgentOwner, agentThreadQueryKeys, invalidateAgentThreadSummaries } from "./use-agent-thread-summary";

type Options = AgentOwner & { registry: { discard(threadId: string): void } };

export type AgentThreadActions = ReturnType<typeof useAgentThreadActions>;

/** Renames, pins and deletes chats. The list shows it at once. */
export function useAgentThreadActions({ organizationId, userId, registry }: Options) {
  const queryClient = useQueryClient();
  const t = useTranslations("fleetDispatch.aiAgent.history.errors");
  const { mutateAsync: send } = useChange({
    send: ({ threadId, patch }: { threadId: string; patch: AgentThreadPatch }) => updateAgentThread(threadId, patch),
    // Reads the list afresh and gives back the chat only where it already shows the patch;
    // otherwise the result is undefined.
    async ifUnanswered({ threadId, patch }) {
      const { threads } = await listAgentThreads();
      return threads.find((thread) => thread.id === threadId && shows(thread, patch));
    },
  });
  const { mutateAsync: sendDeletion } = useChange({
    send: deleteAgentThread,
    // Null stands for a confirmed deletion, undefined for a chat that still exists.
    ifUnanswered: async (threadId) => ((await isAgentThreadDeleted(threadId)) ? null : undefined),
  });

  return useMemo(() => {
    const queryKey = agentThreadQueryKeys.summary({ organizationId, userId });
    // With no list in the cache the updater returns undefined, and React Query then leaves the
    // cache as it is.
    const change = (update: (threads: AgentThreadSummary[]) => AgentThreadSummary[]) =>
      queryClient.setQueryData<AgentThreadList>(queryKey, (list) => list && { ...list, threads: update(list.threads) });
    const put = (thread: AgentThreadSummary) =>
      change((threads) => threads.map((entry) => (entry.id === thread.id ? thread : entry)));
    const forgetSearches = () => queryClient.invalidateQueries({ queryKey: agentThreadQueryKeys.searches });

    async function update(thread: AgentThreadSummary, patch: AgentThreadPatch): Promise<void> {
      // A new title also sets `titleCustomized`, so the list shows that at once; pinning leaves
      // the flag alone.
      put({ ...thread, ...patch, ...(patch.title !== undefined && { titleCustomized: true }) });
      try {
        put(await send({ threadId: thread.id, patch }));
        void forgetSearches();
      } catch {
        // The record that the caller passed in goes back whole. The promise still resolves, so a
        // caller learns of the failure only through the toast.
        put(thread);
        toast.error(t("update"));
      }
    }

    return {
      rename: (thread: AgentThreadSummary, title: string) => update(thread, { title }),
      setPinned: (thread: AgentThreadSummary, pinned: boolean) => update(thread, { pinned }),
      async remove({ id }: Pick<AgentThreadSummary, "id">): Promise<boolean> {
        try {
          await sendDeletion(id);
        } catch (error) {
          // A busy chat gets words of its own. In either case the list stays untouched and the
          // caller gets false.
          const isBusy = error instanceof DashboardApiError && error.code === "dispatch_agent_thread_busy";
          toast.error(t(isBusy ? "deleteBusy" : "delete"));
          return false;
        }
        registry.discard(id);
        change((threads) => threads.filter((thread) => thread.id !== id));
        void forgetSearches();
        // The chat may have counted among those that wait for the user.
        void invalidateAgentThreadSummaries(queryClient);
        return true;
      },
    };
  }, [queryClient, organizationId, userId, registry, t, send, sendDeletion]);
}
