/*
 * Gathers what a place on screen needs to show the agent: the active chat, its composer, the list
 * of threads and the actions on them. The registry holds the active thread id and the composers,
 * and the hook subscribes to its store, so activating a thread there renders the place anew with
 * that chat. Threads to be marked as seen pass through one state slot, filled by finished turns,
 * unread summaries and the loader, and emptied by a single effect. A chat that the registry has is
 * activated at once; another is fetched, opened in the registry and then activated.
 */
import { useChat } from "@ai-sdk/react";
import { useQueryClient } from "@tanstack/react-query";
import { useCallback, useEffect, useRef, useState } from "react";
import { useStore } from "zustand";
import { getOptionalDashboardPlatform } from "#app/runtime";
import type { AgentExecutionMode, AgentSurfaceContext, AgentThreadSummary } from "#sdk/agent";
import { getAgentThread, markAgentThreadSeen } from "../threads/thread-client";
import { useAgentThreadActions } from "../threads/use-agent-thread-actions";
import { invalidateAgentThreadSummaries, useAgentThreadSummary } from "../threads/use-agent-thread-summary";
import type { AgentMessage } from "../turns/agent-message";
import { isAnswering, isCarryingOut } from "./agent-session";
import type { AgentSessionRegistry } from "./agent-session-registry";
import { EMPTY_AGENT_COMPOSER } from "./agent-session-state";
import { useAgentSessionRegistry } from "./use-agent-session-registry";

/**
 * Least time in milliseconds between two renders of the chat while an answer streams in, so about
 * 20 a second at most.
 */
const THROTTLE_MS = 50;
/**
 * One shared array, so that `threads` keeps its identity while there is no data and the effects
 * and callbacks that depend on it do not change with each render.
 */
const NO_THREADS: readonly AgentThreadSummary[] = [];

export type AgentSelection = "shown" | "skipped" | "failed";

type Options = {
  organizationId: string;
  userId: string;
  uiContext: AgentSurfaceContext;
  /** Begins with the chat that waits for the user. */
  autoResume?: boolean;
};

export type AgentSurface = ReturnType<typeof useAgentSurface>;

/** Everything that a place needs which shows the agent. */
export function useAgentSurface({ organizationId, userId, uiContext, autoResume = true }: Options) {
  const queryClient = useQueryClient();
  const registry = useAgentSessionRegistry(`${organizationId}:${userId}`);
  // The registry is given a function that reads this ref, so it gets the context of the latest
  // render without being bound again for each change.
  const context = useRef(uiContext);
  context.current = uiContext;
  useEffect(() => registry.bindSurface(() => context.current), [registry]);

  const activeThreadId = useStore(registry.store, (state) => state.activeThreadId);
  const composer = useStore(registry.store, (state) => state.composers[state.activeThreadId] ?? EMPTY_AGENT_COMPOSER);
  const session = registry.activeSession();
  const chat = useChat<AgentMessage>({ chat: session.chat, experimental_throttle: THROTTLE_MS });

  const summary = useAgentThreadSummary({ organizationId, userId, reconcileOnLifecycle: true });
  const threads = summary.data?.threads ?? NO_THREADS;
  const [unseenThreadId, markForSeen] = useState<string | null>(null);
  const loader = useThreadLoader({ registry, threads, markForSeen });
  const { selectThread, loadingThreadId, hasFailed } = loader;

  useEffect(
    () =>
      registry.onTurnFinish(({ threadId }) => {
        if (threadId === registry.activeThreadId) markForSeen(threadId);
        else void invalidateAgentThreadSummaries(queryClient);
      }),
    [registry, queryClient],
  );
  useEffect(() => {
    // Waits until the marked thread is the active one and no load runs. The slot is emptied before
    // the request, so the run of the effect that this causes ends here.
    if (unseenThreadId !== activeThreadId || loadingThreadId !== null) return;
    markForSeen(null);
    markAgentThreadSeen(activeThreadId)
      .catch(() => {})
      .finally(() => invalidateAgentThreadSummaries(queryClient));
  }, [unseenThreadId, activeThreadId, loadingThreadId, queryClient]);

  const activeThread = threads.find(({ id }) => id === activeThreadId);
  // An answer that ended while no place showed the chat.
  const hasUnread = activeThread?.hasUnreadResponse === true && !isAnswering(session);
  useEffect(() => {
    if (hasUnread) markForSeen(activeThreadId);
  }, [hasUnread, activeThreadId]);

  // Where the user was led to once, he is not led away again.
  const mayResume = useRef(true);
  const isListLoading = summary.isPending;
  // biome-ignore lint/correctness/useExhaustiveDependencies: decided once, with what is there at that moment.
  useEffect(() => {
    if (isListLoading || !mayResume.current) return;
    // Set before the checks below, so a hand-off, a composer in use or a list without a waiting
    // chat also uses up the one chance.
    mayResume.current = false;
    const wasHandedOff = registry.takeHandOff();
    // Reads the messages and the composer anew at each call. The loader asks it again after the
    // fetch, so a draft begun in the meantime keeps the user where he is.
    const isComposerEmpty = () => {
      const { draft, files } = registry.composer(activeThreadId);
      return session.chat.messages.length === 0 && !draft.trim() && files.length === 0;
    };
    if (wasHandedOff || !autoResume || !isComposerEmpty()) return;
    const waiting = threads.find(({ attentionCount }) => attentionCount > 0);
    if (!waiting) return;
    if (waiting.id !== activeThreadId) void selectThread(waiting.id, isComposerEmpty);
  }, [activeThreadId, threads, isListLoading]);

  const isDesktop = getOptionalDashboardPlatform()?.surface === "desktop";
  return {
    registry,
    session,
    activeThreadId,
    activeThread,
    composer,
    organizationId,
    userId,
    chat,
    isResponding: isAnswering(session),
    /** What is being carried out goes on, so there is nothing to stop. */
    canStop: isAnswering(session) && !isCarryingOut(session),
    preparingAttachments: composer.files.some(({ status }) => status === "uploading"),
    canChooseExecutionMode: !isDesktop,
    threads,
    threadsLoading: summary.isPending || summary.isFetching,
    threadsError: hasFailed || summary.isError,
    loadingThreadId,
    // `threadsError` joins a failed load of a chat with a failed list, and fetching the list again
    // would not clear the first.
    refreshThreads() {
      loader.clearFailure();
      void summary.refetch();
    },
    selectThread,
    startNewThread() {
      mayResume.current = false;
      registry.takeHandOff();
      // Aborted before the new chat begins, so that messages which arrive late are skipped instead
      // of replacing it.
      loader.cancel();
      loader.clearFailure();
      // Must come before `startNewThread`, because it acts on the session that is active at this
      // moment.
      stopAnswer(registry);
      registry.startNewThread();
      void invalidateAgentThreadSummaries(queryClient);
    },
    setDraft: (draft: string) => registry.updateComposer(activeThreadId, { draft }),
    setExecutionMode: (executionMode: AgentExecutionMode) => registry.updateComposer(activeThreadId, { executionMode }),
    threadActions: useAgentThreadActions({ organizationId, userId, registry }),
  };
}

/** Ends an answer that nobody waits for any more. What the user has approved is carried out all the same. */
function stopAnswer(registry: AgentSessionRegistry): void {
  const session = registry.activeSession();
  if (isAnswering(session) && !isCarryingOut(session)) void session.chat.stop();
}

type LoaderOptions = {
  registry: AgentSessionRegistry;
  threads: readonly AgentThreadSummary[];
  markForSeen: (threadId: string) => void;
};

function useThreadLoader({ registry, threads, markForSeen }: LoaderOptions) {
  const [loadingThreadId, setLoadingThreadId] = useState<string | null>(null);
  const [hasFailed, setFailed] = useState(false);
  // The load under way, or null. It serves as a lock: a ref changes at once, so a second selection
  // is turned away even before the next render.
  const load = useRef<AbortController | null>(null);
  useEffect(() => () => load.current?.abort(), []);

  const cancel = useCallback(() => {
    load.current?.abort();
    load.current = null;
    setLoadingThreadId(null);
  }, []);

  const selectThread = useCallback(
    /** `mayShow` is asked once the chat is there: the user may have begun something meanwhile. */
    async (threadId: string, mayShow?: () => boolean): Promise<AgentSelection> => {
      if (threadId === registry.activeThreadId) return "shown";
      if (load.current) return "skipped";
      // Reached only after both checks above, so choosing the open chat, or choosing while another
      // one loads, interrupts no answer.
      stopAnswer(registry);
      setFailed(false);
      const summary = threads.find(({ id }) => id === threadId);
      const show = () => {
        registry.activate(threadId);
        if (summary?.hasUnreadResponse) markForSeen(threadId);
        return "shown" as const;
      };
      if (registry.session(threadId)) return show();

      const current = new AbortController();
      load.current = current;
      setLoadingThreadId(threadId);
      try {
        const { messages } = await getAgentThread(threadId, current.signal);
        // Both are asked before the registry is touched, so a skipped load leaves the active chat
        // as it was.
        if (current.signal.aborted || mayShow?.() === false) return "skipped";
        const isDesktop = getOptionalDashboardPlatform()?.surface === "desktop";
        // On the desktop the mode is "ask" whatever the summary says, in line with
        // `canChooseExecutionMode`. Elsewhere "ask" is the fallback for a thread that the list
        // does not hold.
        registry.open(threadId, { messages, executionMode: isDesktop ? "ask" : (summary?.executionMode ?? "ask") });
        return show();
      } catch {
        if (current.signal.aborted) return "skipped";
        setFailed(true);
        return "failed";
      } finally {
        // After `cancel` a newer load may already hold the ref; its lock and its loading state
        // must not be cleared by the older one.
        if (load.current === current) {
          load.current = null;
          setLoadingThreadId(null);
        }
      }
    },
    [registry, threads, markForSeen],
  );

  return { selectThread, loadingThreadId, hasFailed, clearFailure: () => setFailed(false), cancel };
}
