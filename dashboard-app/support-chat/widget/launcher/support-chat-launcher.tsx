/*
 * Draws the corner button and, through a portal into the body, the panel that it opens. Two flags
 * carry the state: open says whether the panel is visible, activated whether it is mounted at all.
 * Opening comes from a click, a window event or a pending request; minimizing only hides the
 * panel, while closing can also unmount it and drop what was pending. Unread support and workspace
 * chats are added up for the badge, and the support count and the open state are published for the
 * rest of the page.
 */
import { ChevronDown, MessageCircle } from "lucide-react";
import { type CSSProperties, lazy, Suspense, useEffect, useEffectEvent, useRef, useState } from "react";
import { createPortal } from "react-dom";
import {
  clearPendingSupportRequest,
  clearPendingWorkspaceConversation,
  publishSupportUnread,
  publishSupportWidgetState,
  SUPPORT_WIDGET_OPEN_EVENT,
  usePendingSupportRequest,
  usePendingWorkspaceConversation,
  useSharedOrderChatTarget,
} from "#app/runtime/support-widget";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { useSupportConversationList, useSupportConversationListRealtime } from "../panel/use-support-conversation-list";
import { EMPTY_WORKSPACE_CONVERSATIONS, useSupportChatContext, type WorkspaceConversations } from "../session";
import { migrateSupportChatStorageKeys, TypingDots } from "../thread";
import "./support-widget.css";
import { useUnreadDocumentTitle } from "./unread-title";

/**
 * The import starts when the panel is first rendered, which needs activated. The named export is
 * wrapped because lazy expects a default one.
 */
const SupportChatPanel = lazy(async () => ({ default: (await import("../panel")).SupportChatPanel }));
const SharedOrderChatPanel = lazy(async () => ({ default: (await import("../shared-order")).SharedOrderChatPanel }));

/**
 * Takes a hash and exactly six hex digits: #0f766e passes, while #fff and colour names do not.
 */
export const SUPPORT_LAUNCHER_COLOR = /^#[0-9a-f]{6}$/i;

export type SupportChatLauncherProps = {
  locale: string;
  /** `intent` shows the button once the widget was opened by something else. */
  launcher?: "fab" | "intent" | "none";
  hidden?: boolean;
  offerSales?: boolean;
  initiallyOpen?: boolean;
  /** Counts unread answers before the panel was ever open. */
  bootstrapUnread?: boolean;
  launcherExpanded?: boolean;
  expandedLauncherLabel?: string;
};

const noWorkspaceChats = () => EMPTY_WORKSPACE_CONVERSATIONS;

/** What the page has configured; a page without chats of its own has none. */
function useWorkspaceConversations(enabled: boolean): WorkspaceConversations {
  const { config } = useSupportChatContext();
  // A hook is chosen at run time here, which works only as long as the config keeps the same one
  // between renders. Swapping it would change the order of hooks.
  const useConversations = config.workspaceChats?.useConversations ?? noWorkspaceChats;
  return useConversations(enabled);
}

/** The button in the corner, and the panel that it opens. */
export function SupportChatLauncher(props: SupportChatLauncherProps) {
  const { locale, launcher = "fab", hidden = false, bootstrapUnread = false, initiallyOpen = false } = props;
  const { expandedLauncherLabel, launcherExpanded = false } = props;
  const t = useTranslations("supportChat");
  const { config } = useSupportChatContext();
  const { user, activeOrganizationId } = config.useSessionState();
  const userId = user?.id ?? "";
  // Joins user and organization, so that switching the organization counts as a change although
  // the user stays the same.
  const accountScopeKey = `${userId}:${activeOrganizationId ?? ""}`;
  const [open, setOpen] = useState(initiallyOpen);
  // Set by the first opening and kept while minimized, so the panel stays mounted and keeps its
  // state.
  const [activated, setActivated] = useState(initiallyOpen);
  const [panelUnread, setPanelUnread] = useState(0);
  const [container, setContainer] = useState<HTMLElement | null>(null);
  const button = useRef<HTMLButtonElement>(null);
  const sharedOrder = useSharedOrderChatTarget();

  // Without a user there is nothing to count, so the list and its realtime feed stay off.
  const countsItself = bootstrapUnread && userId !== "";
  const list = useSupportConversationList({ userId, accountScopeKey, enabled: countsItself });
  useSupportConversationListRealtime({ active: countsItself, visible: !hidden, userId, accountScopeKey });
  // Only one of two sources counts: the list read here or, without bootstrapUnread, what the panel
  // reports, which is 0 until the panel has run.
  const supportUnread = bootstrapUnread
    ? list.items.reduce((sum, { unreadCount }) => sum + unreadCount, 0)
    : panelUnread;
  // Workspace chats are asked for only after the first opening and not for guests. Until then they
  // add nothing to the badge.
  const workspace = useWorkspaceConversations(activated && userId !== "" && !user?.isAnonymous);
  const totalUnread = supportUnread + workspace.unreadCount;
  // The title and the published number hold support chats alone; the button's badge and label add
  // the workspace chats.
  useUnreadDocumentTitle(supportUnread);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the count of the last user or organization is nobody's.
  useEffect(() => {
    publishSupportUnread(supportUnread);
    // Runs before each new count is published and on unmount, so no number is left behind when the
    // launcher leaves the page.
    return () => publishSupportUnread(0);
  }, [supportUnread, accountScopeKey]);

  useEffect(() => {
    // The body is reached in an effect, after mounting, and until then the component renders
    // nothing.
    setContainer(document.body);
    // The mention of sessionStorage belongs inside the try, because a browser that blocks storage
    // can throw on reading the property itself.
    try {
      migrateSupportChatStorageKeys(sessionStorage, "v2", "v3");
    } catch {
      // The chat works without what an older version has kept.
    }
  }, []);

  // As an effect event it can be called from the effect below without being a dependency, so the
  // window listener is not registered anew on each render.
  const show = useEffectEvent(() => {
    setOpen(true);
    setActivated(true);
    publishSupportWidgetState("open");
  });
  const request = usePendingSupportRequest();
  const workspaceConversation = usePendingWorkspaceConversation();
  const isAskedFor = request !== null || workspaceConversation !== null;
  useEffect(() => {
    if (hidden) return;
    // Catches a request that was stored before the listener below existed; an event fired that
    // early would be missed.
    if (isAskedFor || initiallyOpen) show();
    const open = () => show();
    window.addEventListener(SUPPORT_WIDGET_OPEN_EVENT, open);
    return () => window.removeEventListener(SUPPORT_WIDGET_OPEN_EVENT, open);
  }, [hidden, isAskedFor, initiallyOpen]);
  useEffect(() => {
    if (hidden) publishSupportWidgetState("closed");
    return () => publishSupportWidgetState("closed");
  }, [hidden]);

  // Holds the value of open from the last run, so that only the step from open to closed moves the
  // focus. A page that starts with a closed panel keeps its focus where it is.
  const wasOpen = useRef(open);
  useEffect(() => {
    // A full close of the "intent" launcher clears activated together with open, so there is no
    // button left to focus.
    if (wasOpen.current && !open && activated) button.current?.focus();
    wasOpen.current = open;
  }, [open, activated]);

  function minimize(): void {
    setOpen(false);
    publishSupportWidgetState("minimized");
  }

  function close(): void {
    setOpen(false);
    // With "intent" the button disappears together with the panel. With "fab" activated stays set,
    // and the panel remains mounted but closed.
    if (launcher === "intent") setActivated(false);
    publishSupportWidgetState("closed");
    if (sharedOrder) return;
    // Clearing turns isAskedFor back to false, so the next request is a change again and runs the
    // effect that opens the panel.
    clearPendingSupportRequest();
    clearPendingWorkspaceConversation();
  }

  // Stands after the last hook, because React needs the same hooks on each render, hidden or not.
  if (hidden || !container) return null;
  const isBadgeShown = !open && totalUnread > 0;
  // The first match wins: the unread count, which implies a closed panel, then minimizing, then
  // the shared order's brand, then the plain label.
  const label = isBadgeShown
    ? t("launcherUnreadLabel", { count: totalUnread })
    : open
      ? t("minimize")
      : sharedOrder
        ? t("sharedOrderChatLauncherLabel", { name: sharedOrder.brand.name })
        : t("launcherLabel");
  const color = sharedOrder?.brand.color ?? "";
  // A missing or unfit colour leaves both variables unset, and the fallback colours in the
  // button's classes apply.
  const brandStyle = SUPPORT_LAUNCHER_COLOR.test(color)
    ? ({ "--scw-launcher-bg": color, "--scw-launcher-fg": "#ffffff" } as CSSProperties)
    : undefined;
  const wideLabel = sharedOrder ? undefined : expandedLauncherLabel;
  // The badge is hidden from screen readers and stops at "9+", so 12 unread chats show as "9+"
  // there, while the label and the status text are given the full count.
  return createPortal(
    <div className="support-chat-widget">
      {activated && (
        <Suspense fallback={null}>
          {sharedOrder ? (
            <SharedOrderChatPanel
              locale={locale}
              target={sharedOrder}
              open={open}
              onClose={close}
              onMinimize={minimize}
            />
          ) : (
            <SupportChatPanel
              locale={locale}
              open={open}
              offerSales={props.offerSales ?? false}
              onClose={close}
              onMinimize={minimize}
              onUnreadChange={setPanelUnread}
              externalUnreadCount={bootstrapUnread ? supportUnread : undefined}
              workspace={workspace}
            />
          )}
        </Suspense>
      )}
      {(launcher === "fab" || (launcher === "intent" && activated)) && (
        <>
          <button
            ref={button}
            type="button"
            aria-label={label}
            data-support-chat-launcher=""
            data-page-foot=""
            data-open={open}
            {...(wideLabel && { "data-expanded": !open && launcherExpanded })}
            style={brandStyle}
            onClick={() => (open ? minimize() : show())}
            className={cn(
              "scw-launcher fixed end-6 bottom-4 z-70 flex h-15 min-w-15 items-center justify-center gap-2 rounded-full shadow-float outline-none",
              "bg-[var(--scw-launcher-bg,#ffffff)] text-[var(--scw-launcher-fg,#192338)] focus-visible:ring-2 focus-visible:ring-trovela-blue",
              wideLabel && "px-4",
            )}
          >
            <span className="relative flex size-7 items-center justify-center">
              <MessageCircle aria-hidden="true" data-shown={!open} className="scw-glyph absolute size-7" />
              <ChevronDown aria-hidden="true" data-shown={open} className="scw-glyph absolute size-7" />
              {wideLabel && !open && <TypingDots className="absolute scale-50" />}
            </span>
            {wideLabel && <span className="font-medium text-sm">{wideLabel}</span>}
            {isBadgeShown && (
              <span
                aria-hidden="true"
                className="absolute -end-0.5 -top-0.5 flex h-5 min-w-5 items-center justify-center rounded-full bg-destructive px-1 font-semibold text-white text-xs"
              >
                {totalUnread > 9 ? "9+" : totalUnread}
              </span>
            )}
          </button>
          <span role="status" aria-live="polite" className="sr-only">
            {isBadgeShown ? label : ""}
          </span>
        </>
      )}
    </div>,
    container,
  );
}
