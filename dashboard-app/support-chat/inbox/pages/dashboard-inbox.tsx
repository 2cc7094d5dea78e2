/*
 * Shows the inbox of a workspace as a list and a thread, side by side on wide screens and one at a
 * time on narrow ones. The entries come from useInboxItems, while filter, search and selection are
 * state of the page, and a selected chat is also written into the address. Mouse and keyboard go
 * through the same select and close functions. Whatever changes a chat or a notice then reloads
 * the lists and unread counts that show it.
 */
import { useQueryClient } from "@tanstack/react-query";
import { CheckCheck, SquarePen } from "lucide-react";
import { useCallback, useEffect, useRef, useState } from "react";
import {
  createLazyClientComponent,
  useDashboardLocation,
  useDashboardRouter,
  useIsDesktopBreakpoint,
  useIsShown,
} from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { AttachmentPreviewContext, createAttachmentPreviewCache } from "#app/support-chat/messages";
import {
  invalidateDashboardInboxUnreadSummaries,
  notificationInbox,
  useDashboardInboxUnreadSummary,
  type WorkspaceBasePath,
} from "#app/support-chat/notifications";
import type { EmailNotice } from "#app/support-chat/thread";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn } from "#ui/foundation";
import { Hint, nextFocusRef } from "#ui/overlays";
import { LoadFailure, SearchField } from "#ui/tables";
import { toast } from "#ui/toast";
import { InboxDetail } from "../components/inbox-detail";
import { InboxThreadList } from "../components/inbox-thread-list";
import { useInboxItems } from "../data/use-inbox-items";
import { focusInboxRow, useInboxKeys } from "../data/use-inbox-keys";
import { useWorkspaceChatScope } from "../data/use-workspace-chat-scope";
import { reloadWorkspaceChat, reloadWorkspaceChats } from "../data/workspace-chats-query";
import { filterInboxItems, type InboxContext, type InboxFilter, inboxFilterChoices } from "../rules/inbox-filters";
import { type InboxLayoutMode, THREAD_PANE_ATTRIBUTE } from "../rules/inbox-keys";

const NewChatDialog = createLazyClientComponent(() => import("../components/new-chat-dialog"));

/**
 * The Record type makes the compiler ask for a path here when InboxContext gets another member.
 */
const BASE_PATHS: Record<InboxContext, WorkspaceBasePath> = {
  personal: "",
  business: "/business",
  driver: "/driver",
  fleet: "/fleet",
};

export type DashboardInboxProps = {
  /**
   * Comes in as a component and is only passed on to InboxDetail.
   */
  EmailNotice: EmailNotice;
  context?: InboxContext;
  /** The chat that the address names. */
  conversationId?: string | undefined;
};

/** Chats, notices and order e-mails of a workspace in one list, with what is selected beside it. */
export function DashboardInbox({ EmailNotice, context = "fleet", conversationId }: DashboardInboxProps) {
  const t = useTranslations("dashboardInbox");
  const tScreen = useTranslations("inboxScreen");
  const queryClient = useQueryClient();
  const router = useDashboardRouter();
  const scope = useWorkspaceChatScope();
  const inbox = useInboxItems(scope);
  const container = useRef<HTMLDivElement>(null);
  const isWide = useIsDesktopBreakpoint();
  // Filter and search are kept apart from the selection, so narrowing the list doesn't close the
  // chat beside it.
  const [filter, setFilter] = useState<InboxFilter>("all");
  const [search, setSearch] = useState("");
  // The address counts here for the first render only; later changes of it are picked up further
  // down.
  const [selectedId, setSelectedId] = useState(conversationId);
  // Separate from the selection: closing a thread on a narrow screen keeps selectedId, so the
  // focus can go back to its row.
  const [isThreadOpen, setThreadOpen] = useState(conversationId !== undefined);
  // Becomes true with any selection made on the page, and reaches InboxDetail inverted, as
  // isWrittenAtOnce.
  const [hasChosen, setChosen] = useState(false);
  const [isNewChatOpen, setNewChatOpen] = useState(false);
  // Passed as an initializer, so there is one cache for as long as the page is mounted. The effect
  // below hands its clear function to React as the cleanup.
  const [previews] = useState(createAttachmentPreviewCache);
  useEffect(() => previews.clear, [previews]);

  // Another link into the inbox, from a notice for example, names another chat.
  const [shownAddress, setShownAddress] = useState(conversationId);
  // Setting state while rendering makes React render again at once, before the old chat is shown.
  // Storing the new address first ends the loop. An address that no longer names a chat leaves the
  // selection alone, since close and select themselves take the chat out of it.
  if (shownAddress !== conversationId) {
    setShownAddress(conversationId);
    if (conversationId) {
      setSelectedId(conversationId);
      setThreadOpen(true);
    }
  }

  const basePath = BASE_PATHS[context];
  // Whoever only drives for a fleet has no applications to read.
  const isOnlyDriving = context === "fleet" && !scope.isLoading && !scope.dispatchActorKey;
  const items = filterInboxItems(inbox.items, filter, search);
  // Searched for in all entries, not in the filtered ones, so an open chat stays open when the
  // search no longer matches it.
  const selected = inbox.items.find(({ id }) => id === selectedId);
  // On a narrow screen a thread needs both the flag and a selection, so clearing either one leads
  // back to the list.
  const mode: InboxLayoutMode = isWide ? "split" : isThreadOpen && selectedId ? "thread" : "list";

  // The address follows, so that a reload keeps the chat and each notice of another one opens that.
  const { pathname } = useDashboardLocation();
  const select = useCallback(
    (id: string) => {
      setSelectedId(id);
      setThreadOpen(true);
      setChosen(true);
      // An id with a colon isn't written into the address. The id "abc" gives
      // "?conversationId=abc", while "x:1" gives the bare path and so also removes the chat named
      // before.
      const named = id.includes(":") ? "" : `?conversationId=${encodeURIComponent(id)}`;
      void router.replace(`${pathname}${named}`, { scroll: false });
    },
    [router, pathname],
  );
  // A notice of the chat that was closed last has to name another address.
  const close = () => {
    setThreadOpen(false);
    if (conversationId) void router.replace(pathname, { scroll: false });
  };
  // Takes the selected chat if no id is given, and does nothing if there is none.
  const reloadChat = (id = selectedId) => id && reloadWorkspaceChat(queryClient, id);
  const reloadNotices = () => {
    // The key is only the beginning of the full one, so it matches the notices of any organization
    // and user in the cache.
    queryClient.invalidateQueries({ queryKey: ["dashboard-notification-inbox"] });
    invalidateDashboardInboxUnreadSummaries(queryClient);
  };
  const isShown = useIsShown(selectedId);
  const leave = () => {
    // Somebody may be in another chat by now, or on another page.
    setSelectedId((now) => (now === selectedId ? undefined : now));
    if (isShown()) {
      close();
      // Mostly its row is still there, and goes in a moment: the list then goes on at the next one.
      requestAnimationFrame(() => focusInboxRow(container.current, selectedId));
    }
    // Still means the chat that is being left: selectedId is the value of this render, whatever
    // the state has become above. For a chat that is gone, the single read finds nothing to list.
    reloadChat();
    // The notices are read again only after the dismissals have settled. An earlier read could
    // bring back some that the server hadn't dismissed yet.
    if (selectedId) inbox.dismissNoticesOf(selectedId).then(reloadNotices);
  };
  // Gets the ids of the filtered entries, so the keys never lead to a row that the list doesn't
  // show.
  useInboxKeys({ container, ids: items.map(({ id }) => id), selectedId, mode, onSelect: select, onCloseThread: close });

  // A notice that is on the screen has been read.
  const unreadNotice = selected?.notification?.unread ? selected.notification.id : undefined;
  // Depends on the id of the notice, not on its entry, so a reloaded list doesn't send the update
  // again. If the update fails, nothing is reported and the notice stays unread.
  useEffect(() => {
    if (!unreadNotice) return;
    notificationInbox
      .updateNotificationState(unreadNotice, { read: true })
      .then(() => {
        queryClient.invalidateQueries({ queryKey: ["dashboard-notification-inbox"] });
        return invalidateDashboardInboxUnreadSummaries(queryClient);
      })
      .catch(() => {});
  }, [unreadNotice, queryClient]);

  const { mutate: markAllRead } = useChange({
    send: () => notificationInbox.markAllInboxItemsRead(),
    // Asks for the unread total to learn whether the marking went through. Nothing left gives 0,
    // which is a result, while a total of 3 gives undefined; a check for truthiness would confuse
    // the two.
    async ifUnanswered() {
      const { totalUnread } = await notificationInbox.getNotificationUnreadSummary();
      return totalUnread === 0 ? totalUnread : undefined;
    },
    onSuccess() {
      // The usual reload may read only the latest pages. This one marks the lists as no longer
      // whole, so that chats far down also lose their unread counts.
      reloadWorkspaceChats(queryClient);
      reloadNotices();
    },
    onError: () => void toast.error(t("markAllReadError")),
  });

  // A search of nothing but spaces doesn't count as one.
  const isFiltered = filter !== "all" || search.trim() !== "";
  // Old notices are counted, though the list ends before them.
  const { totalUnread } = useDashboardInboxUnreadSummary();
  // Either source is enough to offer the button: the summary or a count on a loaded entry, where a
  // missing count is the same as 0.
  const hasUnread = totalUnread > 0 || inbox.items.some(({ unreadCount }) => unreadCount);
  return (
    <AttachmentPreviewContext value={previews}>
      <div
        ref={container}
        className={cn(
          "-mx-(--frame-side,0px) flex h-full min-h-[calc(100dvh-var(--header-height,4rem))] bg-white lg:min-h-0",
          // The list scrolls with the page. A chat scrolls by itself: it opens at its newest message, above the field.
          mode === "thread" && "max-lg:h-[calc(100dvh-var(--header-height,4rem))]",
        )}
      >
        <section
          aria-label={tScreen("list")}
          className={cn(
            "flex w-full min-w-0 flex-col lg:w-[28%] lg:min-w-90 lg:border-e",
            mode === "thread" && "hidden",
          )}
        >
          <div ref={nextFocusRef} className="flex flex-col gap-3 px-4 pt-4 pb-2">
            <div className="flex h-9 items-center gap-1">
              <h1 className="me-auto font-semibold text-xl">{t("title")}</h1>
              {hasUnread && (
                <Hint
                  label={t("markAllRead")}
                  className={cn(buttonVariants({ variant: "ghost", size: "chat" }), "size-9 px-0")}
                  render={<button type="button" aria-label={t("markAllRead")} onClick={() => markAllRead()} />}
                >
                  <CheckCheck aria-hidden="true" />
                </Hint>
              )}
              <Button variant="outline" size="chat" onClick={() => setNewChatOpen(true)}>
                <SquarePen aria-hidden="true" />
                {t("newChat.trigger")}
              </Button>
            </div>
            <SearchField label={tScreen("search")} value={search} onChange={setSearch} />
          </div>
          <div
            role="toolbar"
            aria-label={tScreen("filter")}
            className="flex shrink-0 flex-wrap gap-0.5 border-b px-3 pb-2"
          >
            {inboxFilterChoices(isOnlyDriving ? "driver" : context, inbox.items).map(({ id }) => (
              <button
                key={id}
                type="button"
                aria-pressed={id === filter}
                onClick={() => setFilter(id)}
                className={cn(
                  "h-7 shrink-0 rounded-md px-2 font-medium text-[13px] text-trovela-grey outline-none",
                  "hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset",
                  "aria-pressed:bg-trovela-creme aria-pressed:text-trovela-navy",
                )}
              >
                {t(`filters.${id}`)}
              </button>
            ))}
          </div>
          {inbox.hasFailed && inbox.items.length > 0 && (
            <LoadFailure
              inline
              className="border-b px-4 py-2"
              message={tScreen("partlyFailed")}
              onRetry={inbox.retry}
            />
          )}
          <div className="flex min-h-0 flex-1 flex-col">
            <InboxThreadList
              items={items}
              selectedId={selectedId}
              isLoading={inbox.isLoading}
              onSelect={select}
              empty={
                inbox.hasFailed && inbox.items.length === 0 ? (
                  <LoadFailure message={t("loadError")} onRetry={inbox.retry} />
                ) : isFiltered && inbox.items.length > 0 ? (
                  <div className="flex flex-col items-center gap-3 px-6 py-16 text-center text-sm text-trovela-grey">
                    {search.trim() ? tScreen("noMatch") : t("empty.title")}
                    <Button
                      variant="outline"
                      size="chat"
                      onClick={() => {
                        // Both are reset, as either of them alone could keep the list empty.
                        setFilter("all");
                        setSearch("");
                      }}
                    >
                      {tScreen("clear")}
                    </Button>
                  </div>
                ) : undefined
              }
            />
          </div>
        </section>
        <div
          {...{ [THREAD_PANE_ATTRIBUTE]: "" }}
          className={cn("min-w-0 flex-1 bg-trovela-surface", mode === "list" && "hidden")}
        >
          <InboxDetail
            EmailNotice={EmailNotice}
            inbox={inbox}
            scope={scope}
            selected={selected}
            selectedId={selectedId}
            basePath={basePath}
            onClose={isWide ? undefined : close}
            isWrittenAtOnce={!hasChosen}
            onUpdated={reloadChat}
            onGone={leave}
          />
        </div>
        {isNewChatOpen && (
          <NewChatDialog
            open
            onOpenChange={setNewChatOpen}
            scope={scope}
            onStarted={(id) => {
              // The id is passed on because selectedId is still that of the chat before. The call
              // of setChosen has to come after select, which sets it to true; the last value wins.
              reloadChat(id);
              select(id);
              // Whoever begins a chat wants to write.
              setChosen(false);
            }}
          />
        )}
      </div>
    </AttachmentPreviewContext>
  );
}
