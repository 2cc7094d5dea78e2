/*
 * Runs one chat on screen: it draws the messages, or the start screen when there are none, and
 * keeps the composer below them. What the messages need, such as approvals, files and callbacks,
 * is gathered into one `conversation` object and handed down through context. New text goes out
 * through `ask` or `send`, while `resubmit` sends an earlier user turn again, and `canSend`
 * decides whether asking and editing are possible. Two hooks at the end act on the outside: one
 * carries out view changes that the agent asks for, the other reports finished changes.
 */
import { ArrowDown } from "lucide-react";
import { type RefObject, useEffect, useMemo, useRef, useState } from "react";
import { getOptionalDashboardPlatform } from "#app/runtime";
import { AGENT_SESSION_FILE_PREFIX, type AgentSurfaceContext } from "#sdk/agent";
import { useLocale } from "#ui/environment";
import { Button, cn, Spinner } from "#ui/foundation";
import { toast } from "#ui/toast";
import { pendingApprovalsOf } from "../approvals/approval-expiry";
import { useApprovalExpiryClock } from "../approvals/use-approval-expiry-clock";
import { AgentComposer } from "../composer/agent-composer";
import { useAgentMessageFeedback } from "../composer/use-agent-message-feedback";
import { downloadAgentFile } from "../files/agent-thread-files";
import { type AgentConversation, AgentConversationContext } from "../sessions/agent-conversation";
import type { AgentFileViewer } from "../sessions/use-agent-file-viewer";
import type { AgentSurface } from "../sessions/use-agent-surface";
import type { AgentWorkCounts } from "../surfaces/use-agent-work-counts";
import { buildAgentEntityIndex } from "../tools/entity-index";
import { collectUiToolActions } from "../tools/ui-tool-actions";
import { useAgentText } from "../tools/use-agent-text";
import type { AgentMessage } from "../turns/agent-message";
import { changingPartsOf } from "../turns/approvals-of-message";
import { agentTurnErrorKey, canRetryTurn } from "../turns/turn-error-keys";
import { AgentHome } from "./agent-home";
import { AgentAssistantMessage, AgentUserMessage } from "./agent-messages";
import { findEditableUserTurn } from "./editable-turn";
import { useApprovalFocus } from "./use-approval-focus";
import { useScrollToEnd } from "./use-scroll-to-end";

/**
 * Taken from the front of `surface.threads`, so the order of that list decides which threads the
 * start screen shows.
 */
const RECENT_THREADS = 3;

/** What the agent can do with the place that shows it. */
export type AgentUiCallbacks = {
  /**
   * Reached only through the agent's own view actions, unlike the next two, which are also given
   * to the messages through the context.
   */
  onFocusOrder: (orderId: string) => void;
  onFocusDriver: (driverId: string) => void;
  onOpenOrderDetail: (orderId: string) => void;
  /** Missing where no order can be created. */
  onOpenCreateOrder?: (() => void) | undefined;
};

type AgentMessageListProps = AgentUiCallbacks & {
  surface: AgentSurface;
  uiContext: AgentSurfaceContext;
  variant: "panel" | "page";
  viewer: AgentFileViewer;
  /** Gives each message an id, so that it can be scrolled to. */
  anchorPrefix?: string;
  composerRef: RefObject<HTMLTextAreaElement | null>;
  /** Something has been changed for the user. */
  onMutationSuccess?: (() => void) | undefined;
  /** A draft is in the order form, whose page takes the place of this one. */
  onOrderEditorOpened?: (() => void) | undefined;
  viewerFirstName?: string | undefined;
  counts: AgentWorkCounts;
  countsLoading: boolean;
};

/** One chat with the agent, and the field to go on with it. */
export function AgentMessageList(props: AgentMessageListProps) {
  const { surface, uiContext, variant, viewer, anchorPrefix, composerRef, onMutationSuccess } = props;
  const { chat, session, registry, activeThreadId, composer, isResponding } = surface;
  const { messages, status, error } = chat;
  const say = useAgentText();
  const locale = useLocale();
  // The scrolling log element, shared by the approval focus, the scroll handling and `decide`.
  const list = useRef<HTMLDivElement>(null);
  // The editor shows only while this id is also that of the editable turn, so an id left over from
  // an older turn opens nothing.
  const [editingId, setEditingId] = useState<string | null>(null);
  const [decidingId, setDecidingId] = useState<string | null>(null);
  // Built again when the messages or the session are replaced. A change inside `sentDraftEdits`
  // alone does not trigger it.
  const index = useMemo(() => buildAgentEntityIndex(messages, session.sentDraftEdits), [messages, session]);
  const clock = useApprovalExpiryClock(messages);
  const targetRef = useApprovalFocus({ session, messages, isResponding, list, composer: composerRef });
  // An error takes the place of the messages as the watched value, so its appearance counts as new
  // content as well.
  const { isAtEnd, scrollToEnd, followGrowth } = useScrollToEnd(list, session, error ?? messages);
  const feedback = useAgentMessageFeedback({
    organizationId: surface.organizationId,
    userId: surface.userId,
    threadId: activeThreadId,
    isStored: session.persisted,
  });
  useUiActions(props);
  useMutationNotice(surface, onMutationSuccess);

  // False while an answer is under way and also while another thread is loading, when a message
  // would go to the chat about to be left.
  const canSend = !isResponding && surface.loadingThreadId === null;
  // Undefined whenever nothing can be sent, which takes away the edit button, regenerating and
  // asking again in one go.
  const editable = canSend ? findEditableUserTurn(messages) : undefined;
  // Serves the starter cards and `askAgain` of the approvals. A call at a bad moment is dropped
  // silently, because those buttons may still be on screen.
  const ask = (text: string) => {
    if (!canSend) return;
    session.scroll = undefined;
    void chat.sendMessage({ text });
  };

  const send = () => {
    // Only files that are uploaded and have an id can be referred to in a message. With two
    // uploaded and one failed, two parts are sent.
    const files = composer.files.flatMap(({ fileId, name, mediaType, status: state }) =>
      fileId && state === "uploaded"
        ? [{ type: "file" as const, url: AGENT_SESSION_FILE_PREFIX + fileId, filename: name, mediaType }]
        : [],
    );
    // Text and files are read before the composer is emptied in the next step. A draft of blanks
    // trims to an empty string, and then the message holds files only.
    const text = composer.draft.trim();
    registry.updateComposer(activeThreadId, { draft: "", files: [] });
    session.scroll = undefined;
    void chat.sendMessage(text ? { text, files } : { files });
  };
  // Sends the editable turn again under its own message id and with its files, so editing changes
  // only the text. Regenerating and asking again use the same path with the text as it was. The
  // check covers a turn that has stopped being editable since the button was drawn.
  const resubmit = (text: string) => {
    if (!editable) return;
    setEditingId(null);
    const { messageId, files } = editable;
    void chat.sendMessage(text.trim() ? { messageId, files, text } : { messageId, files });
  };

  // Without a platform, or without this capability, `download` below is undefined and the file
  // chips offer no download.
  const canTransfer = getOptionalDashboardPlatform()?.capabilities.presignedFileTransfers ?? false;
  // `currentIds` looks at the last message only, so approvals left pending further up do not count
  // as current. For an empty chat the slice is empty and so is the list.
  const conversation: AgentConversation = {
    surface,
    uiContext,
    index,
    say,
    locale,
    approvals: {
      ...clock,
      decidingId,
      currentIds: pendingApprovalsOf(messages.slice(-1)).map(({ id }) => id),
      // `decidingId` marks the approval from the click until the response has been taken in.
      async decide(id, approved) {
        setDecidingId(id);
        // The button is about to go; the keyboard stays in the chat.
        list.current?.focus({ preventScroll: true });
        await chat.addToolApprovalResponse({ id, approved });
        setDecidingId(null);
      },
      askAgain: ask,
      targetRef,
    },
    files: {
      open: viewer.open,
      openFileId: viewer.file?.fileId,
      unsavedFileIds: viewer.unsavedFileIds,
      download: canTransfer
        ? (file) =>
            void downloadAgentFile(activeThreadId, file).catch(() => toast.error(say({ key: "files.downloadFailed" })))
        : undefined,
    },
    onFocusDriver: props.onFocusDriver,
    onOpenOrder: props.onOpenOrderDetail,
    onOrderEditorOpened: props.onOrderEditorOpened,
    canSend,
    followGrowth,
    onAskAgain: editable && (() => resubmit(editable.text)),
  };

  const lastAssistantId = messages.findLast(({ role }) => role === "assistant")?.id;
  const drawMessage = (message: AgentMessage) => {
    if (message.role === "user") {
      // At most one message gets the editable turn, and all other user messages are drawn without
      // an edit button.
      const own = editable?.messageId === message.id ? editable : undefined;
      return (
        <AgentUserMessage
          message={message}
          editable={own}
          isEditing={own !== undefined && editingId === message.id}
          busy={!canSend}
          onEdit={() => setEditingId(message.id)}
          onSubmit={resubmit}
          onCancel={() => setEditingId(null)}
        />
      );
    }
    // Both checks are needed: the id rules out messages of another role, and the comparison
    // demands the last place. In a chat of user, assistant, user, no answer is the latest, so the
    // older one is not shown as in progress while the next is awaited.
    const isLatest = message.id === lastAssistantId && message === messages.at(-1);
    return (
      <AgentAssistantMessage
        message={message}
        isLatest={isLatest}
        isInProgress={isLatest && isResponding}
        inFlight={isLatest && status === "streaming"}
        onRegenerate={isLatest && editable ? () => resubmit(editable.text) : undefined}
        feedback={session.persisted ? feedback : undefined}
      />
    );
  };

  return (
    <AgentConversationContext value={conversation}>
      <div className="flex min-h-0 min-w-0 flex-1 flex-col">
        <div className="relative flex min-h-0 flex-1 flex-col">
          <div
            ref={list}
            role="log"
            aria-label={say({ key: "conversation" })}
            aria-busy={isResponding}
            tabIndex={-1}
            className="thin-scrollbar min-h-0 flex-1 overflow-y-auto outline-none"
          >
            <div
              className={cn(
                "mx-auto flex min-h-full flex-col gap-6 px-4 py-4 text-sm",
                variant === "page" && "max-w-180 px-6 text-base",
              )}
            >
              {messages.length === 0 && !isResponding && (
                <AgentHome
                  variant={variant}
                  firstName={props.viewerFirstName}
                  canCreateOrder={uiContext.canCreateOrder}
                  counts={props.counts}
                  countsLoading={props.countsLoading}
                  recentThreads={surface.threads.slice(0, RECENT_THREADS)}
                  loadingThreadId={surface.loadingThreadId}
                  onOpenThread={(threadId) => void surface.selectThread(threadId)}
                  onStart={ask}
                />
              )}
              {messages.map((message) => (
                <div
                  key={message.id}
                  id={anchorPrefix && anchorPrefix + message.id}
                  tabIndex={anchorPrefix ? -1 : undefined}
                  className="scroll-mt-4 outline-none"
                >
                  {drawMessage(message)}
                </div>
              ))}
              {isResponding && !isSpeaking(messages.at(-1)) && (
                <p role="status" className="flex items-center gap-2 text-sm text-trovela-grey">
                  <Spinner className="size-4" />
                  {say({ key: "working" })}
                </p>
              )}
              {error && status === "error" && <TurnError error={error} onRetry={() => void session.retry()} />}
            </div>
          </div>
          {!isAtEnd && (
            <Button
              size="chat"
              variant="outline"
              aria-label={say({ key: "latest" })}
              title={say({ key: "latest" })}
              onClick={scrollToEnd}
              className="absolute bottom-3 left-1/2 w-9 -translate-x-1/2 rounded-full px-0 shadow-float"
            >
              <ArrowDown aria-hidden="true" />
            </Button>
          )}
        </div>
        <div className={cn("w-full", variant === "page" && "mx-auto max-w-180")}>
          <AgentComposer surface={surface} onSend={send} ref={composerRef} />
        </div>
      </div>
    </AgentConversationContext>
  );
}

/**
 * Tells whether the answer is visibly being written, in which case the working line is hidden. A
 * missing message, a user message, a last part that is a tool call and a text part that is still
 * empty all give false.
 */
const isSpeaking = (message: AgentMessage | undefined): boolean => {
  const last = message?.role === "assistant" ? message.parts.at(-1) : undefined;
  return last?.type === "text" && last.text !== "";
};

/** Moves the user's view as the agent asks for it. */
function useUiActions({ surface, ...callbacks }: AgentMessageListProps): void {
  const { session, chat } = surface;
  // The ref always holds the callbacks of the latest render. They can therefore stay out of the
  // effect's dependencies, and a new callback does not make the effect run again.
  const latest = useRef(callbacks);
  latest.current = callbacks;
  useEffect(() => {
    // The effect runs at each change of the messages, and earlier calls are still among them. The
    // session's record of handled calls goes in for that reason, and being on the session it
    // outlives this component's mount.
    for (const action of collectUiToolActions(chat.messages, session.handledUiToolCalls)) {
      // Whatever is none of the three named kinds opens the order form, so a new kind of action
      // needs its own branch before the last one. That callback is optional, and without it the
      // action has no effect.
      const { onFocusOrder, onFocusDriver, onOpenOrderDetail, onOpenCreateOrder } = latest.current;
      if (action.kind === "ui_focus_order") onFocusOrder(action.orderId);
      else if (action.kind === "ui_focus_driver") onFocusDriver(action.driverId);
      else if (action.kind === "ui_open_order_detail") onOpenOrderDetail(action.orderId);
      else onOpenCreateOrder?.();
    }
  }, [chat.messages, session]);
}

/** Tells the place around the chat when something was changed for the user. */
function useMutationNotice({ registry }: AgentSurface, onMutationSuccess: (() => void) | undefined): void {
  const latest = useRef(onMutationSuccess);
  latest.current = onMutationSuccess;
  // The arrow returns what `onTurnFinish` returns, which React then uses as the cleanup when the
  // registry changes or the component goes.
  useEffect(
    () =>
      registry.onTurnFinish(({ message }) => {
        // One notice per finished turn, however many changes it made: with three changing parts of
        // which two have output, the callback runs once. Parts that were denied or failed do not
        // count.
        if (changingPartsOf(message).some(({ state }) => state === "output-available")) latest.current?.();
      }),
    [registry],
  );
}

/**
 * The key found for the error decides both the wording and whether a retry button is offered, so a
 * new kind of error needs a text and a decision in `canRetryTurn`.
 */
function TurnError({ error, onRetry }: { error: Error; onRetry: () => void }) {
  const say = useAgentText();
  const key = agentTurnErrorKey(error);
  return (
    <div role="alert" className="flex flex-col items-start gap-2 rounded-lg bg-red-surface p-3 text-red-text text-sm">
      {say({ key: `error.turn.${key}` })}
      {canRetryTurn(key) && (
        <Button size="chat" variant="outline" onClick={onRetry}>
          {say({ key: "error.retry" })}
        </Button>
      )}
    </div>
  );
}
