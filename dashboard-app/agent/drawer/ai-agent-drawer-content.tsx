/*
 * Draws the agent's chat inside a panel: a header, a list of other chats that can be switched on,
 * the messages, and a dialog for an opened file. One hook supplies the chat and its active thread,
 * another the opened file with its edits; the active thread's id ties the message list, the viewer
 * and the expand button together. Apart from the history switch, the state lives in those hooks.
 * Focus is moved by hand through refs, one frame after the change that brings the target on
 * screen.
 */
import { History, Maximize2, SquarePen, X } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import type { AgentSurfaceContext } from "#sdk/agent";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { Dialog, DialogContent } from "#ui/overlays";
import { AgentMessageList, type AgentUiCallbacks } from "../conversation/agent-message-list";
import { AgentFileViewer } from "../files/agent-file-viewer";
import { useAgentFileViewer } from "../sessions/use-agent-file-viewer";
import { useAgentSurface } from "../sessions/use-agent-surface";
import { AgentHeaderButton, AgentHeaderTitle, useToggleFocusReturn } from "../surfaces/agent-header";
import { useAgentIntent } from "../surfaces/agent-shortcuts";
import type { AgentWorkCounts } from "../surfaces/use-agent-work-counts";
import { AgentThreadHistory } from "../threads/agent-thread-history";

type AIAgentDrawerContentProps = AgentUiCallbacks & {
  organizationId: string;
  userId: string;
  uiContext: AgentSurfaceContext;
  onMutationSuccess?: () => void;
  onClose?: () => void;
  /** Opens the chat on the agent's own page. */
  onExpand?: ((threadId: string) => void) | undefined;
  viewerFirstName?: string | undefined;
  counts: AgentWorkCounts;
  countsLoading: boolean;
  /** Says whether a chat has yet to begin. */
  onHomeChange?: (isHome: boolean) => void;
};

/** The agent in the side panel: one chat, and the others behind a button. */
export function AIAgentDrawerContent(props: AIAgentDrawerContentProps) {
  // What is not picked out here, such as the callbacks, the counts and the first name, goes on
  // unchanged to the message list through the list spread. A prop that this component uses itself
  // but the list needs too, like uiContext, has to be passed again by name.
  const { organizationId, userId, uiContext, onClose, onExpand, onHomeChange, ...list } = props;
  const t = useTranslations("fleetDispatch.aiAgent");
  const surface = useAgentSurface({ organizationId, userId, uiContext });
  const { registry, activeThreadId } = surface;
  const viewer = useAgentFileViewer(activeThreadId, registry);
  const [isHistoryOpen, setHistoryOpen] = useState(false);
  const composerRef = useRef<HTMLTextAreaElement>(null);
  const searchRef = useRef<HTMLInputElement>(null);
  const { toggleRef, closeRef } = useToggleFocusReturn(isHistoryOpen);
  const isHome = surface.chat.messages.length === 0;
  // Reports once after mounting and again at each change. The callback is a dependency, so a
  // caller that passes a new function on every render makes this run every time; a state setter
  // stays the same.
  useEffect(() => onHomeChange?.(isHome), [isHome, onHomeChange]);

  // Whoever opens the panel can write at once.
  useEffect(() => {
    // The empty dependency list ties this to mounting, not to a change of thread. preventScroll
    // keeps the browser from scrolling the page or the panel to reach the field.
    requestAnimationFrame(() => composerRef.current?.focus({ preventScroll: true }));
  }, []);
  const newChat = () => {
    surface.startNewThread();
    // In a container narrower than 640px the open history hides the message column, and a hidden
    // field cannot take focus, so the history must close first.
    setHistoryOpen(false);
    // The ref is read inside the frame, not before it: the message list is keyed by thread, so a
    // new thread brings a new field.
    requestAnimationFrame(() => composerRef.current?.focus());
  };
  useAgentIntent({
    onNewChat: newChat,
    onSearchChats() {
      setHistoryOpen(true);
      // The search field exists only while the history is open. At the moment of the call the ref
      // may still be empty, hence the wait for the next frame.
      requestAnimationFrame(() => searchRef.current?.focus());
    },
  });

  // The data-agent-panel mark is what the fleet drawer looks for when it decides whether an Escape
  // came from inside, so it must stay on the outermost element. The message column is hidden by
  // style and not removed, which keeps its state while the history covers it.
  return (
    <div data-agent-panel="" className="@container flex h-full min-h-0 flex-col bg-white text-trovela-navy">
      <header className="flex items-center gap-0.5 border-trovela-creme border-b py-2 ps-4 pe-2">
        <AgentHeaderTitle title={surface.activeThread?.title} />
        <AgentHeaderButton
          ref={toggleRef}
          icon={History}
          label={t("history.toggle")}
          pressed={isHistoryOpen}
          onClick={() => setHistoryOpen(!isHistoryOpen)}
        />
        <AgentHeaderButton icon={SquarePen} label={t("recent.newChat")} shortcut="newChat" onClick={newChat} />
        {onExpand && (
          <AgentHeaderButton
            icon={Maximize2}
            label={t("expand")}
            onClick={() => {
              // Has to come before onExpand: in the fleet drawer that callback closes the panel,
              // which takes this component down.
              registry.handOff();
              onExpand(activeThreadId);
            }}
          />
        )}
        {onClose && <AgentHeaderButton icon={X} label={t("close")} shortcut="close" onClick={onClose} />}
      </header>
      <div className="flex min-h-0 flex-1">
        {isHistoryOpen && (
          <AgentThreadHistory
            className="w-full @min-[640px]:w-64 @min-[640px]:shrink-0 @min-[640px]:border-trovela-creme @min-[640px]:border-e"
            surface={surface}
            onShown={() => setHistoryOpen(false)}
            onClose={() => setHistoryOpen(false)}
            closeRef={closeRef}
            searchInputRef={searchRef}
          />
        )}
        <div className={cn("flex min-w-0 flex-1", isHistoryOpen && "hidden @min-[640px]:flex")}>
          <AgentMessageList
            {...list}
            key={activeThreadId}
            surface={surface}
            uiContext={uiContext}
            variant="panel"
            viewer={viewer}
            composerRef={composerRef}
          />
        </div>
      </div>
      {/* Its own button closes it, so that nothing typed is lost by a key. */}
      <Dialog open={viewer.file !== undefined}>
        <DialogContent
          showCloseButton={false}
          aria-label={viewer.file?.filename}
          className="h-[85dvh] max-w-5xl gap-0 overflow-hidden p-0"
        >
          {viewer.file && (
            <AgentFileViewer
              file={viewer.file}
              threadId={activeThreadId}
              edits={viewer.edits}
              onEditsChange={viewer.setEdits}
              onSaved={viewer.saved}
              onClose={viewer.close}
              saveBlockedReason={viewer.isSaveBlocked ? t("attachments.errors.tooMany") : undefined}
            />
          )}
        </DialogContent>
      </Dialog>
    </div>
  );
}
