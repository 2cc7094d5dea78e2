/*
 * Shows the user's chats with search, refresh, renaming, pinning and deletion. Data and actions
 * come from the surface, while the component itself keeps only the query, the row being renamed
 * and the thread whose deletion waits for a confirmation. Search results and groups are drawn by
 * the same row function, so a chat behaves alike in both. Choosing a row goes through
 * `selectThread`, and the parent hears of it only once the chat is shown.
 */
import { Plus, RefreshCw, Search, X } from "lucide-react";
import { type ReactNode, type Ref, useState } from "react";
import { useNow } from "#app/runtime";
import { useOpened } from "#app/runtime/records";
import type { AgentThreadSummary } from "#sdk/agent";
import { useTranslations } from "#ui/environment";
import { Button, cn, Spinner } from "#ui/foundation";
import { ConfirmDialog, nextFocusRef } from "#ui/overlays";
import { LoadFailure } from "#ui/tables";
import type { AgentSurface } from "../sessions/use-agent-surface";
import { AgentHeaderButton } from "../surfaces/agent-header";
import { AGENT_SHORTCUTS, agentShortcutLabel, isApplePlatform } from "../surfaces/agent-shortcuts";
import { AgentThreadRow } from "./agent-thread-row";
import { groupAgentThreads } from "./thread-groups";
import { useAgentThreadAge } from "./use-agent-thread-age";
import { useAgentThreadSearch } from "./use-agent-thread-search";

type AgentThreadHistoryProps = {
  surface: AgentSurface;
  /** The chat that was chosen is there. */
  onShown: () => void;
  /**
   * Left out, there is no button for a new chat; the same holds for `onClose` and the closing
   * button.
   */
  onNewThread?: () => void;
  onClose?: () => void;
  closeRef?: Ref<HTMLButtonElement>;
  searchInputRef?: Ref<HTMLInputElement>;
  className?: string;
};

/** All chats of the user, the newest first. */
export function AgentThreadHistory(props: AgentThreadHistoryProps) {
  const { surface, onShown, onNewThread, onClose } = props;
  const { organizationId, userId, threads, threadsLoading, loadingThreadId, threadActions } = surface;
  const t = useTranslations("fleetDispatch.aiAgent");
  // One moment for both the ages and the groups, so that they agree within a render.
  const now = useNow();
  const ageOf = useAgentThreadAge(now);
  const [query, setQuery] = useState("");
  // A single id, so at most one row is being renamed at a time.
  const [renamedId, setRenamedId] = useState<string | null>(null);
  // Keeps the whole summary, because the dialog names the title and `remove` takes the thread
  // itself.
  const deletion = useOpened<AgentThreadSummary>();
  const search = useAgentThreadSearch({ organizationId, userId, query, threads });

  const rowsOf = (shown: readonly AgentThreadSummary[]) => (
    <ul className="flex flex-col">
      {shown.map((thread) => (
        <li key={thread.id}>
          <AgentThreadRow
            thread={thread}
            age={ageOf(thread.updatedAt)}
            isActive={thread.id === surface.activeThreadId}
            isLoading={thread.id === loadingThreadId}
            isAnyLoading={loadingThreadId !== null}
            isRenaming={thread.id === renamedId}
            onSelect={async () => {
              // "skipped" and "failed" do not reach the parent. After a failure `threadsError` is
              // set, and the list gives way to the message with its retry.
              if ((await surface.selectThread(thread.id)) === "shown") onShown();
            }}
            onRenamingChange={(isRenaming) => setRenamedId(isRenaming ? thread.id : null)}
            onRename={(title) => void threadActions.rename(thread, title)}
            onTogglePin={() => void threadActions.setPinned(thread, !thread.pinned)}
            onDelete={() => deletion.open(thread)}
          />
        </li>
      ))}
    </ul>
  );

  // The order of the checks decides what is seen: loading, failure, search, the empty notice and
  // last the groups.
  const list = (): ReactNode => {
    // Only for an empty list. `threadsLoading` is also true during a refresh, and then the rows
    // stay while the icon in the header spins.
    if (threadsLoading && threads.length === 0) {
      return (
        <Notice>
          <Spinner className="size-4" />
          {t("recent.loading")}
        </Notice>
      );
    }
    // Stands before the search, so a failure hides rows and results alike until the retry clears
    // it.
    if (surface.threadsError) {
      return <LoadFailure inline message={t("recent.error")} onRetry={surface.refreshThreads} className="px-2 py-4" />;
    }
    if (search.active) {
      // Results found so far are shown even while the search goes on; only without any does the
      // notice tell searching from finding nothing.
      if (search.results.length > 0) return rowsOf(search.results);
      return <Notice>{t(search.searching ? "history.searching" : "history.noResults")}</Notice>;
    }
    if (threads.length === 0) return <Notice>{t("recent.empty")}</Notice>;
    return groupAgentThreads(threads, new Date(now)).map(({ group, threads: shown }) => (
      <section key={group} className="flex flex-col gap-0.5">
        <h3 className="px-2 pt-3 pb-1 font-medium text-trovela-grey text-xs">{t(`history.groups.${group}`)}</h3>
        {rowsOf(shown)}
      </section>
    ));
  };

  const newChatKeys = agentShortcutLabel("newChat", isApplePlatform());
  return (
    <aside
      aria-label={t("history.toggle")}
      className={cn("flex min-h-0 flex-col gap-2 bg-white px-2 py-2", props.className)}
    >
      <header className="flex items-center gap-1 ps-2">
        <h2 className="min-w-0 flex-1 font-semibold text-sm">{t("recent.label")}</h2>
        <AgentHeaderButton
          icon={RefreshCw}
          label={t("recent.refresh")}
          onClick={surface.refreshThreads}
          className={cn(threadsLoading && "[&_svg]:animate-spin")}
        />
        {onClose && <AgentHeaderButton ref={props.closeRef} icon={X} label={t("history.close")} onClick={onClose} />}
      </header>
      {onNewThread && (
        <Button
          size="chat"
          variant="outline"
          aria-keyshortcuts={AGENT_SHORTCUTS.newChat}
          title={`${t("recent.newChat")} (${newChatKeys})`}
          onClick={onNewThread}
        >
          <Plus aria-hidden="true" />
          {t("recent.newChat")}
        </Button>
      )}
      <div className="relative">
        <span className="absolute inset-y-0 start-2.5 flex items-center text-trovela-grey">
          {search.searching ? <Spinner className="size-4" /> : <Search aria-hidden="true" className="size-4" />}
        </span>
        <input
          ref={props.searchInputRef}
          value={query}
          aria-label={t("history.search")}
          placeholder={t("history.search")}
          onChange={({ target }) => setQuery(target.value)}
          onKeyDown={(event) => {
            // Escape empties a filled field and goes no further, so that a handler higher up does
            // not act on it too. In an empty field the key passes on, and a second Escape can
            // reach that handler.
            if (event.key !== "Escape" || !query) return;
            event.stopPropagation();
            setQuery("");
          }}
          className="h-9 w-full rounded-md border border-trovela-creme-dark bg-white ps-9 pe-2 text-sm outline-none placeholder:text-trovela-grey focus:border-trovela-navy"
        />
      </div>
      <div ref={nextFocusRef} className="thin-scrollbar min-h-0 flex-1 overflow-y-auto">
        {list()}
      </div>
      <ConfirmDialog
        open={deletion.isOpen}
        title={t("history.deleteTitle")}
        description={t("history.deleteDescription", { title: deletion.content?.title ?? "" })}
        cancelLabel={t("history.cancel")}
        confirmLabel={t("history.delete")}
        isDestructive
        onConfirm={() => {
          // The removal is started but not awaited, so the dialog closes at once whatever its
          // outcome.
          if (deletion.content) void threadActions.remove(deletion.content);
          deletion.close();
        }}
        onClose={deletion.close}
      />
    </aside>
  );
}

/**
 * The status role lets a screen reader announce the text without moving the focus, for instance
 * when searching turns into no results.
 */
const Notice = ({ children }: { children: ReactNode }) => (
  <div role="status" className="flex flex-col items-center gap-3 px-4 py-8 text-center text-sm text-trovela-grey">
    {children}
  </div>
);
