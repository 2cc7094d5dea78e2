/*
 * Lays out the agent's full page and ties it to the address. The surface holds the open chat; the
 * messages give the artifacts, and the file viewer hangs on the same chat. Screen width, an open
 * file and its expanded state together decide which parts stand as columns, which lie over the
 * chat and which are hidden. Leaving goes through a hand-over to the dispatch panel, and
 * useRouteThread settles whether the address or the open chat gives way.
 */
import { Files, History, Minimize2 } from "lucide-react";
import { useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { useIsDesktopBreakpoint } from "#app/runtime";
import { useAgentSessionHost, useDispatchPanelStore } from "#app/session";
import type { AgentSurfaceContext } from "#sdk/agent";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { AgentMessageList, type AgentUiCallbacks } from "../conversation/agent-message-list";
import { AgentFileViewer } from "../files/agent-file-viewer";
import { useAgentFileViewer } from "../sessions/use-agent-file-viewer";
import { type AgentSurface, useAgentSurface } from "../sessions/use-agent-surface";
import { AgentHeaderButton, AgentHeaderTitle, useToggleFocusReturn } from "../surfaces/agent-header";
import { useAgentIntent } from "../surfaces/agent-shortcuts";
import type { AgentWorkCounts } from "../surfaces/use-agent-work-counts";
import { AgentThreadHistory } from "../threads/agent-thread-history";
import { collectAgentThreadArtifacts } from "../tools/thread-artifacts";
import { AgentArtifactsPanel } from "./agent-artifacts-panel";

/**
 * Shared by the message list, which gets it as its anchor prefix, and showMessage, which looks the
 * element up by it. Both have to use the same value.
 */
const ANCHOR = "agent-message-";
const EXTRA_LARGE = "(min-width: 1280px)";

/**
 * The page makes its own onOpenCreateOrder, because opening that form means handing the chat over
 * and leaving.
 */
type AgentWorkspacePageProps = Omit<AgentUiCallbacks, "onOpenCreateOrder"> & {
  organizationId: string;
  userId: string;
  uiContext: AgentSurfaceContext;
  /**
   * Undefined while the address names no chat.
   */
  routeThreadId: string | undefined;
  /** Leaves the page; without a path, to where the user came from. */
  onLeave: (path: string) => void;
  onShowThread: (threadId: string) => void;
  viewerFirstName?: string | undefined;
  counts: AgentWorkCounts;
  countsLoading: boolean;
};

/** The agent on a page of its own: the chats, the open one, and its files. */
export function AgentWorkspacePage(props: AgentWorkspacePageProps) {
  const { organizationId, userId, uiContext, routeThreadId, onLeave, onShowThread, ...list } = props;
  const t = useTranslations("fleetDispatch.aiAgent");
  const host = useAgentSessionHost();
  // Keeps the answer from the first render. Later changes of the address, including those the page
  // causes itself, do not alter whether a chat is resumed automatically.
  const [hadThread] = useState(routeThreadId !== undefined);
  const surface = useAgentSurface({ organizationId, userId, uiContext, autoResume: !hadThread });
  const { registry, activeThreadId, chat } = surface;
  useRouteThread(surface, routeThreadId, onShowThread);

  const viewer = useAgentFileViewer(activeThreadId, registry);
  const artifacts = useMemo(() => collectAgentThreadArtifacts(chat.messages), [chat.messages]);
  const isLarge = useIsDesktopBreakpoint();
  const isExtraLarge = useIsDesktopBreakpoint(EXTRA_LARGE);
  const [isHistoryOpen, setHistoryOpen] = useState(false);
  const [areArtifactsOpen, setArtifactsOpen] = useState(false);
  const [isExpanded, setExpanded] = useState(false);
  const composerRef = useRef<HTMLTextAreaElement>(null);
  const searchRef = useRef<HTMLInputElement>(null);
  const historyFocus = useToggleFocusReturn(isHistoryOpen);

  const hasFile = viewer.file !== undefined;
  // An open file takes the room of the history column unless the screen is extra large and the
  // file is not expanded.
  const hasHistoryColumn = hasFile ? isExtraLarge && !isExpanded : isLarge;
  // Beside a file the chat needs a large screen. For example, on one that is large but not extra
  // large, an open file shares the page with the chat and the history becomes an overlay; once
  // expanded, the file stands without the chat.
  const showsConversation = !(hasFile && (isExpanded || !isLarge));
  const hasArtifacts = artifacts.length > 0;

  /** The panel goes on with the chat. */
  const openInPanel = () => {
    registry.handOff();
    // Read at the time of the click, so the page does not subscribe to the store.
    useDispatchPanelStore.getState().openAgentDrawer();
  };
  const handOver = (path?: string) => {
    // The hand-over comes before leaving, while this page still stands. Without a path the host's
    // return address is used, and failing that the dispatch page.
    openInPanel();
    onLeave(path ?? host?.returnHref() ?? "/fleet/dispatch");
  };
  const newChat = () => {
    surface.startNewThread();
    setHistoryOpen(false);
    // The message list is keyed by chat, so a new chat brings a new composer. Waiting a frame
    // gives it time to appear before it gets the focus.
    requestAnimationFrame(() => composerRef.current?.focus());
  };
  useAgentIntent({
    onNewChat: newChat,
    onSearchChats() {
      // Without a column the search field does not exist until the overlay opens, so the focus
      // waits a frame here as well.
      if (!hasHistoryColumn) setHistoryOpen(true);
      requestAnimationFrame(() => searchRef.current?.focus());
    },
  });
  const showMessage = (messageId: string) => {
    // On narrower layouts the panel lies over the chat and would cover the message.
    setArtifactsOpen(false);
    const anchor = document.getElementById(ANCHOR + messageId);
    anchor?.scrollIntoView({ block: "start" });
    // Focus follows for keyboard and screen reader users; without preventScroll the browser could
    // move the view again. If the message has no element, nothing happens.
    anchor?.focus({ preventScroll: true });
  };

  // One history for both places. Only the overlay gets a way to close and the ref for returning
  // focus; showing a chat closes the overlay and makes no difference to the column.
  const history = (isOverlay: boolean) => (
    <AgentThreadHistory
      className={cn(
        "w-72 shrink-0 border-trovela-creme border-e",
        isOverlay && "absolute inset-y-0 start-0 z-2 shadow-panel",
      )}
      surface={surface}
      onShown={() => setHistoryOpen(false)}
      onNewThread={newChat}
      {...(isOverlay && { onClose: () => setHistoryOpen(false), closeRef: historyFocus.closeRef })}
      searchInputRef={searchRef}
    />
  );
  // As a column the panel gets no onClose and so shows no close button.
  const artifactsPanel = (isOverlay: boolean) => (
    <AgentArtifactsPanel
      className={cn(
        "w-80 shrink-0 border-trovela-creme border-s",
        isOverlay && "absolute inset-y-0 end-0 z-2 shadow-panel",
      )}
      threadId={activeThreadId}
      artifacts={artifacts}
      onOpenFile={viewer.open}
      onShowMessage={showMessage}
      onClose={isOverlay ? () => setArtifactsOpen(false) : undefined}
    />
  );

  // The chat is hidden by a class and not removed, so an expanded file does not cost the message
  // list its state. The artifacts are a column only on an extra large screen without an open file;
  // otherwise they come as an overlay on demand.
  return (
    <div className="relative flex h-[calc(100dvh-var(--dashboard-header-height,64px))] bg-white text-trovela-navy lg:h-full">
      {hasHistoryColumn ? history(false) : isHistoryOpen && history(true)}
      <section className={cn("flex min-w-0 flex-1 flex-col", !showsConversation && "hidden")}>
        <header className="flex items-center gap-0.5 border-trovela-creme border-b py-2 ps-4 pe-2">
          {!hasHistoryColumn && (
            <AgentHeaderButton
              ref={historyFocus.toggleRef}
              icon={History}
              label={t("history.toggle")}
              pressed={isHistoryOpen}
              onClick={() => setHistoryOpen(!isHistoryOpen)}
            />
          )}
          <AgentHeaderTitle as="h1" title={surface.activeThread?.title} />
          {hasArtifacts && !(isExtraLarge && !hasFile) && (
            <AgentHeaderButton
              icon={Files}
              label={t("artifacts.title")}
              pressed={areArtifactsOpen}
              onClick={() => setArtifactsOpen(!areArtifactsOpen)}
            />
          )}
          <AgentHeaderButton icon={Minimize2} label={t("collapse")} shortcut="togglePanel" onClick={() => handOver()} />
        </header>
        <AgentMessageList
          {...list}
          key={activeThreadId}
          surface={surface}
          uiContext={uiContext}
          variant="page"
          viewer={viewer}
          anchorPrefix={ANCHOR}
          composerRef={composerRef}
          onOrderEditorOpened={openInPanel}
          onOpenCreateOrder={
            uiContext.canCreateOrder ? () => handOver("/fleet/dispatch?panel=create-order") : undefined
          }
        />
      </section>
      {viewer.file ? (
        <div className={cn("min-w-0 border-trovela-creme border-s", showsConversation ? "w-1/2" : "flex-1")}>
          <AgentFileViewer
            file={viewer.file}
            threadId={activeThreadId}
            edits={viewer.edits}
            onEditsChange={viewer.setEdits}
            onSaved={viewer.saved}
            onClose={viewer.close}
            saveBlockedReason={viewer.isSaveBlocked ? t("attachments.errors.tooMany") : undefined}
            expanded={isExpanded}
            {...(isLarge && { onToggleExpanded: () => setExpanded(!isExpanded) })}
          />
        </div>
      ) : (
        hasArtifacts && isExtraLarge && artifactsPanel(false)
      )}
      {hasArtifacts && areArtifactsOpen && (hasFile || !isExtraLarge) && artifactsPanel(true)}
    </div>
  );
}

/** Keeps the address and the open chat in step. The address leads while the chat that it names is being fetched. */
function useRouteThread(
  { registry, activeThreadId, selectThread, startNewThread }: AgentSurface,
  routeThreadId: string | undefined,
  onShowThread: (threadId: string) => void,
): void {
  // The chat that the address asks for while it is being fetched, or null. As long as it is set,
  // showActive leaves the address alone.
  const sought = useRef<string | null>(null);
  const showActive = useEffectEvent(() => {
    // Also gives an address without a chat the id of the open one.
    if (sought.current === null && registry.activeThreadId !== routeThreadId) onShowThread(registry.activeThreadId);
  });
  const seek = useEffectEvent(async (threadId: string) => {
    if (threadId === registry.activeThreadId) return;
    sought.current = threadId;
    const result = await selectThread(threadId);
    // Another address may have been sought during the wait. The older call then stops without
    // clearing the mark that now belongs to the newer one.
    if (sought.current !== threadId) return;
    sought.current = null;
    // The chat could not be opened, so a fresh one takes its place and the address follows.
    if (result === "failed") startNewThread();
  });

  // Clearing the ref does not render anything. Raising this count does, so showActive looks again
  // after a fetch even if the open chat did not change.
  const [soughtCount, setSoughtCount] = useState(0);
  // Has to stand before the effect that runs showActive, as effects run in order. If the address
  // names `b` while `a` is open, seek marks `b` first; the other way round, the address would be
  // rewritten to `a` before the fetch began.
  useEffect(() => {
    // Another chat may have come in between: then the address follows it.
    if (routeThreadId) void seek(routeThreadId).then(() => setSoughtCount((count) => count + 1));
  }, [routeThreadId]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: looks again whenever one of the two may have moved.
  useEffect(showActive, [activeThreadId, routeThreadId, soughtCount]);
}
