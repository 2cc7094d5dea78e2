/*
 * Draws the support widget's panel: a header, one view picked by the navigation state, and a tab
 * bar. The session state yields an account scope key, on which the conversation list, the
 * assistant check, drafts and the stored contact are all keyed. Views move on through push,
 * replace and reset, and a pending request from another screen enters by that same navigation. The
 * conversation views report whom the user is talking to, and the header is drawn from that. The
 * panel is rendered while closed too, but inert, so open decides when it loads, takes focus and
 * answers requests.
 */
import {
  ArrowLeft,
  BookOpen,
  ChevronRight,
  House,
  type LucideIcon,
  MessageCircle,
  Minus,
  Newspaper,
  X,
} from "lucide-react";
import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import {
  clearPendingSupportRequest,
  clearPendingWorkspaceConversation,
  usePendingSupportRequest,
  usePendingWorkspaceConversation,
} from "#app/runtime/support-widget";
import { AttachmentPreviewContext, createAttachmentPreviewCache } from "#app/support-chat/messages";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { HelpArticleView, HelpView, NewsView } from "../help";
import {
  useSupportChatContext,
  type WidgetHeaderAction,
  type WorkspaceChatIdentity,
  type WorkspaceConversations,
} from "../session";
import { readSupportChatContact, type SupportCounterpart, type SupportPageContext, UNRESOLVED_SCOPE } from "../thread";
import { AskView } from "./ask-view";
import { HomeRecentConversationCard } from "./conversation-rows";
import { SupportCounterpartIdentity, WorkspaceConversationIdentity } from "./panel-identities";
import { type SupportPanelView, useSupportPanelNavigation } from "./panel-views";
import { SupportConversationList } from "./support-conversation-list";
import { SupportConversationScreen } from "./support-conversation-screen";
import { type SupportTab, SupportTabBar } from "./support-tab-bar";
import { useSupportAiCapability } from "./use-support-ai-capability";
import { useSupportConversationList } from "./use-support-conversation-list";

export type SupportChatPanelProps = {
  locale: string;
  open: boolean;
  /** The page also sells: support then knows that a question may come from a buyer. */
  offerSales?: boolean;
  /**
   * Called by the cross in the header. Escape, the minus button and header actions that close the
   * panel go to onMinimize instead.
   */
  onClose: () => void;
  onMinimize: () => void;
  /**
   * Gets the unread count of the support conversations alone, without the workspace chats, and is
   * not called while externalUnreadCount is given.
   */
  onUnreadChange: (count: number) => void;
  /** The launcher's own count, when it keeps one. */
  externalUnreadCount?: number | undefined;
  workspace: WorkspaceConversations;
};

const TABS: Record<string, { icon: LucideIcon }> = {
  home: { icon: House },
  messages: { icon: MessageCircle },
  help: { icon: BookOpen },
  news: { icon: Newspaper },
};

/** Where a view belongs, for the bar at the bottom. */
const tabOf = ({ name }: SupportPanelView): string =>
  name === "home" || name === "news" || name === "help" ? name : name === "article" ? "help" : "messages";

/**
 * Finds the two ends of the Tab loop in press. Disabled controls are left out because they cannot
 * take focus, so a disabled last button would otherwise never match the focused element and Tab
 * would leave the panel.
 */
const FOCUSABLE = "a[href], button:not(:disabled), input:not(:disabled), textarea:not(:disabled), [tabindex='0']";

/** Everything that the widget shows, one view over the other. */
export function SupportChatPanel(props: SupportChatPanelProps) {
  const { locale, open, onClose, onMinimize, onUnreadChange, externalUnreadCount, workspace } = props;
  const t = useTranslations("supportChat");
  const tWidget = useTranslations("supportWidget");
  const { config } = useSupportChatContext();
  const { user, activeOrganizationId } = config.useSessionState();
  const userId = user?.id ?? "";
  // User u1 in organization o2 gives "u1:o2", and without an organization "u1:". With no user the
  // shared constant stands in, so stored drafts and cached queries still have a scope.
  const accountScopeKey = userId ? `${userId}:${activeOrganizationId ?? ""}` : UNRESOLVED_SCOPE;
  const navigation = useSupportPanelNavigation({ name: config.enableHome ? "home" : "messages" });
  const { current, push, replace, back, reset } = navigation;
  // Asked only while the panel is open and a user id is known. Until an answer arrives the result
  // is false, and the views treat the team as the first to answer.
  const aiFirstResponder = useSupportAiCapability({
    active: open && userId !== "",
    hostEnabled: config.aiFirstResponder,
    scopeKey: accountScopeKey,
  });
  // SupportConversationList calls the same hook with the same scope key, so both read one cached
  // query and the badge agrees with the rows.
  const support = useSupportConversationList({ userId, accountScopeKey, enabled: open });
  // Two conversations with 2 and 1 unread give ownUnread 3. With 4 unread workspace chats the tab
  // badge counts 7; had the launcher passed 5, it would count 9, as its number replaces ownUnread
  // but not the workspace part.
  const ownUnread = support.items.reduce((sum, { unreadCount }) => sum + unreadCount, 0);
  const unread = (externalUnreadCount ?? ownUnread) + workspace.unreadCount;
  // As an effect event this sees the latest props without being a dependency, so a new
  // onUnreadChange function from the parent does not cause another report. The effect below runs
  // on mount and when ownUnread changes.
  const tellUnread = useEffectEvent((count: number) => externalUnreadCount === undefined && onUnreadChange(count));
  useEffect(() => {
    tellUnread(ownUnread);
  }, [ownUnread]);

  // Both are filled from below: the open conversation reports its counterpart, and the workspace
  // chat its identity, with the actions and menu that the header shows.
  const [counterpart, setCounterpart] = useState<SupportCounterpart | null>(null);
  const [identity, setIdentity] = useState<WorkspaceChatIdentity | null>(null);
  const [contact, setContact] = useState(() => readSupportChatContact(accountScopeKey));
  // The state initializer makes one cache for the panel's lifetime, shared through context by the
  // views that come and go. The effect below does nothing on mount; it hands clear back as its
  // cleanup, so the previews are dropped when the panel unmounts.
  const [previews] = useState(createAttachmentPreviewCache);
  useEffect(() => previews.clear, [previews]);
  // The signed-in user's name and email win over what a guest typed. The operator is || and not
  // ??, so an empty name on the account also falls back to the contact.
  const displayName = user?.name || contact.name;
  const email = user?.email || contact.email;

  // What another screen asks for comes up at once.
  const request = usePendingSupportRequest();
  const workspaceConversation = usePendingWorkspaceConversation();
  // The order of the branches is the order of precedence: a workspace conversation beats a support
  // request, and a request that carries none of the known fields just opens the start view. A
  // workspace target is passed over when the page has no workspaceChats.
  const answerRequest = useEffectEvent(() => {
    if (workspaceConversation && config.workspaceChats) {
      reset({ name: "workspace", target: workspaceConversation });
    } else if (request && "conversationId" in request) {
      reset({ name: "conversation", conversationId: request.conversationId });
    } else if (request && "orderContext" in request) {
      reset({ name: "ask", orderContext: request.orderContext });
    } else if (request && "draft" in request) {
      reset({ name: "ask", draft: request.draft });
    } else if (request) {
      reset({ name: config.enableHome ? "home" : "messages" });
    }
    // Both are cleared whichever branch ran. A request left pending would be answered again the
    // next time the panel opens and pull the user away from the current view.
    clearPendingSupportRequest();
    clearPendingWorkspaceConversation();
  });
  // A request made while the panel is closed stays pending until open turns true, which is why
  // open is a dependency too.
  useEffect(() => {
    if (open && (request || workspaceConversation)) answerRequest();
  }, [open, request, workspaceConversation]);

  // Focus goes to the panel element itself, which its tabIndex of -1 allows, so the keyboard
  // handler works from the moment of opening.
  const panel = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (open) panel.current?.focus();
  }, [open]);

  // The nonce is also the key of the view's container, so a change of it remounts the view and the
  // browser drops focus to the body. Focus is taken back only in that case, so a view that focused
  // its own field keeps it, and the first render is skipped.
  const { navNonce } = navigation;
  useEffect(() => {
    // The view that had the focus is gone with it.
    if (navNonce > 0 && document.activeElement === document.body) panel.current?.focus();
  }, [navNonce]);

  function press(event: KeyboardEvent<HTMLDivElement>): void {
    // Stops here so that handlers further up do not act on the same Escape as well.
    if (event.key === "Escape") {
      event.stopPropagation();
      onMinimize();
    }
    // On narrow windows the panel covers the page, which must not take the focus behind it.
    if (event.key !== "Tab" || !window.matchMedia("(width < 40rem)").matches) return;
    // Collected anew on each Tab because the views change what is in the panel. Hidden fields are
    // dropped, since calling focus on one would do nothing.
    const fields = [...(panel.current?.querySelectorAll<HTMLElement>(FOCUSABLE) ?? [])].filter((field) =>
      field.checkVisibility(),
    );
    // With visible fields A, B and C, Tab on C goes to A and Shift+Tab on A goes to C. On B the
    // function returns and the browser moves the focus itself. With no fields the edge is
    // undefined, which matches no active element, so the key keeps its default.
    const edge = event.shiftKey ? fields[0] : fields.at(-1);
    if (document.activeElement !== edge) return;
    event.preventDefault();
    (event.shiftKey ? fields.at(-1) : fields[0])?.focus();
  }

  const openConversation = (conversationId: string) => push({ name: "conversation", conversationId });
  const ask = () => push({ name: "ask" });
  // The messages tab is always there; the others depend on the page's config, home on a flag and
  // help and news on their source being set. Only messages carries a badge. An id here must also
  // be the name of a view, as onSelect passes it straight to reset.
  const tabs: SupportTab[] = (["home", "messages", "help", "news"] as const)
    .filter(
      (id) => id === "messages" || (id === "home" ? config.enableHome : id === "help" ? config.help : config.news),
    )
    .map((id) => ({
      id,
      icon: TABS[id]?.icon ?? House,
      label: tWidget(id),
      ...(id === "messages" && { badgeCount: unread, badgeLabel: t("unreadCountLabel", { count: unread }) }),
    }));

  // Called as a plain function and not rendered as a component. A component defined inside the
  // panel would be a new type on each render, and React would then remount the view and lose its
  // state.
  const view = () => {
    switch (current.name) {
      case "home":
        return (
          <HomeView
            locale={locale}
            name={displayName}
            recent={support.items[0]}
            onOpen={openConversation}
            onAsk={ask}
            onLink={(name) => push({ name })}
          />
        );
      case "messages":
        return (
          <SupportConversationList
            locale={locale}
            active={open}
            userId={userId}
            accountScopeKey={accountScopeKey}
            workspace={workspace}
            onOpenConversation={openConversation}
            onOpenWorkspaceConversation={({ id }) => push({ name: "workspace", target: { conversationId: id } })}
            onStartNew={ask}
            startingNew={false}
          />
        );
      // A question about an order sends no page context, as the order already says what it is
      // about. Once the conversation exists, replace puts it where the form was, and aiPendingSeed
      // travels along in the view for the conversation screen.
      case "ask":
        return (
          <AskView
            locale={locale}
            displayName={displayName}
            email={email}
            orderContext={current.orderContext}
            pageContext={current.orderContext ? undefined : currentPage()}
            draft={current.draft}
            draftScope={`${accountScopeKey}:new`}
            aiFirstResponder={aiFirstResponder}
            intent={props.offerSales ? "sales" : undefined}
            onStarted={(conversationId, aiPendingSeed) =>
              replace({ name: "conversation", conversationId, aiPendingSeed })
            }
          />
        );
      // The screen calls setCounterpart with the person or assistant on the other side and with
      // null when it unmounts. Contact details that a guest enters come back through setContact
      // and so reach the ask view as well.
      case "conversation":
        return (
          <SupportConversationScreen
            locale={locale}
            conversationId={current.conversationId}
            aiPendingSeed={current.aiPendingSeed}
            open={open}
            displayName={displayName}
            email={email}
            userId={userId}
            onGuestContactChange={setContact}
            onCounterpartChange={setCounterpart}
            aiFirstResponder={aiFirstResponder}
            fallbackAgentName={t("fallbackAgentName")}
            fallbackAiName={t("fallbackAiName")}
            fallbackVisitorName={tWidget("you")}
            storageScopeKey={accountScopeKey}
          />
        );
      // The page draws this view itself. Without workspaceChats nothing is rendered in the body.
      case "workspace":
        return config.workspaceChats?.renderConversation({
          target: current.target,
          open,
          onIdentityChange: setIdentity,
        });
      case "help":
        return <HelpView locale={locale} onOpenArticle={(entry) => push({ name: "article", entry })} />;
      // Uses the same ":new" storage scope as the ask view, so both address the same stored entry
      // for a question not yet sent.
      case "article":
        return (
          <HelpArticleView
            locale={locale}
            entry={current.entry}
            storageScopeKey={`${accountScopeKey}:new`}
            onOpenThread={ask}
          />
        );
      case "news":
        return <NewsView locale={locale} />;
    }
  };

  // These views show the counterpart in the header instead of a title, and like a workspace chat
  // they hide the tab bar.
  const isConversation = current.name === "conversation" || current.name === "ask";
  // An open workspace chat brings its own actions, while the list uses those of the workspace as a
  // whole. The header shows them in the workspace and messages views alone.
  const actions = current.name === "workspace" ? identity?.actions : workspace.headerActions;
  // Looked up by tab and not by view: an article is titled as help, and a workspace chat as
  // messages until its identity arrives.
  const titles = {
    home: tWidget("panel"),
    messages: tWidget("messages"),
    help: tWidget("help"),
    news: tWidget("news"),
  };
  return (
    <div
      ref={panel}
      role="dialog"
      aria-label={tWidget("panel")}
      tabIndex={-1}
      data-state={open ? "open" : "closed"}
      inert={!open}
      onKeyDown={press}
      className="scw-panel fixed end-6 bottom-22 z-(--layer-popup) flex h-[min(680px,calc(100dvh-7rem))] w-100 flex-col overflow-hidden rounded-2xl bg-[var(--scw-surface-muted,#f4f5f7)] text-[var(--scw-fg,#192338)] shadow-panel outline-none max-sm:inset-0 max-sm:h-auto max-sm:w-auto max-sm:rounded-none"
    >
      <header className="flex h-16 shrink-0 items-center gap-2 bg-[var(--scw-header,#192338)] px-3 text-[var(--scw-header-fg,#fff)]">
        {navigation.canGoBack && <HeaderButton icon={ArrowLeft} label={tWidget("back")} onClick={back} />}
        <div className="min-w-0 flex-1 px-1">
          {isConversation ? (
            <SupportCounterpartIdentity
              counterpart={
                (current.name === "conversation" && counterpart) || {
                  name: t("fallbackAgentName"),
                  avatarUrl: "",
                  kind: aiFirstResponder && current.name === "ask" ? "bot" : "team",
                }
              }
              mascotUrl={config.homeIllustrationUrl}
              brandAvatarUrl={config.brandAvatarUrl}
            />
          ) : current.name === "workspace" && identity ? (
            <WorkspaceConversationIdentity identity={identity} />
          ) : current.name === "home" && config.logoUrl ? (
            <img src={config.logoUrl} alt="Trovela" className="h-7" />
          ) : (
            <h2 className="truncate font-semibold">{titles[tabOf(current) as keyof typeof titles]}</h2>
          )}
        </div>
        {(current.name === "workspace" || current.name === "messages") &&
          actions?.map((action) => <HeaderAction key={action.id} action={action} onClose={onMinimize} />)}
        {current.name === "workspace" && identity?.menu && (
          <span className="[&_button:hover]:bg-white/15 [&_button]:text-inherit">{identity.menu}</span>
        )}
        <HeaderButton icon={Minus} label={t("minimize")} onClick={onMinimize} />
        <HeaderButton icon={X} label={tWidget("close")} onClick={onClose} />
      </header>
      <div
        key={navigation.navNonce}
        className={cn(
          "flex min-h-0 flex-1 flex-col",
          navigation.direction === "push" && "scw-view-push",
          navigation.direction === "pop" && "scw-view-pop",
        )}
      >
        <AttachmentPreviewContext value={previews}>{view()}</AttachmentPreviewContext>
      </div>
      {!isConversation && current.name !== "workspace" && (
        <SupportTabBar
          tabs={tabs}
          activeId={tabOf(current)}
          label={tWidget("navigation")}
          onSelect={(id) => reset({ name: id as "home" })}
        />
      )}
    </div>
  );
}

/** The page behind the panel, without what its address may hold beyond the path. */
function currentPage(): SupportPageContext | undefined {
  // Without a heading, or with a blank one, there is no page context at all. From
  // /orders/17?tab=notes#top the address keeps /orders/17.
  const title = document.querySelector("main h1, h1")?.textContent?.trim();
  return title ? { title, address: location.pathname } : undefined;
}

/**
 * The label is both the accessible name and the tooltip, because the button shows nothing but an
 * icon.
 */
type HeaderButtonProps = { icon: LucideIcon; label: string; onClick: () => void };

function HeaderButton({ icon: Icon, label, onClick }: HeaderButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      onClick={onClick}
      className="flex size-9 shrink-0 items-center justify-center rounded-md outline-none hover:bg-white/15 focus-visible:ring-2 focus-visible:ring-white"
    >
      <Icon aria-hidden="true" className="size-5" />
    </button>
  );
}

function HeaderAction({ action, onClose }: { action: WidgetHeaderAction; onClose: () => void }) {
  return (
    <HeaderButton
      icon={action.icon}
      label={action.label}
      onClick={() => {
        // The action runs first and the panel goes away after it. The panel passes onMinimize as
        // onClose, so closesPanel minimizes and does not end anything.
        action.onSelect();
        if (action.closesPanel) onClose();
      }}
    />
  );
}

type HomeViewProps = {
  locale: string;
  name: string;
  /**
   * Taken from the card's own props so that the two cannot drift apart. It is undefined when the
   * list is empty or not loaded yet, and the card is then left out.
   */
  recent: Parameters<typeof HomeRecentConversationCard>[0]["item"] | undefined;
  onOpen: (conversationId: string) => void;
  onAsk: () => void;
  onLink: (view: "help" | "news" | "messages") => void;
};

/**
 * Greets by the first word of the name, so "Ada Maria Berg" becomes "Ada,", and an empty name
 * drops that line. The page's links are built by calling homeLinks with the translator, which lets
 * their labels follow the current language.
 */
function HomeView({ locale, name, recent, onOpen, onAsk, onLink }: HomeViewProps) {
  const t = useTranslations("supportChat");
  const tWidget = useTranslations("supportWidget");
  const { config } = useSupportChatContext();
  const card =
    "flex w-full items-center gap-3 rounded-xl border bg-white p-4 text-start text-sm outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue";
  return (
    <div className="thin-scrollbar flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto p-4">
      <div className="flex items-end justify-between gap-3 pt-2 pb-1">
        <h2 className="font-semibold text-xl">
          {name && <span className="block text-trovela-grey">{name.split(" ")[0]},</span>}
          {tWidget("greeting")}
        </h2>
        {config.homeIllustrationUrl && <img src={config.homeIllustrationUrl} alt="" className="h-24" />}
      </div>
      {recent && <HomeRecentConversationCard item={recent} locale={locale} onOpen={onOpen} />}
      <Button size="chat" className="h-11" onClick={onAsk}>
        <MessageCircle aria-hidden="true" />
        {t("messagesAskQuestion")}
      </Button>
      {config.homeLinks?.(t).map(({ id, label, description, targetView, icon: Icon }) => (
        <button key={id} type="button" onClick={() => onLink(targetView)} className={card}>
          <Icon aria-hidden="true" className="size-5 shrink-0 text-trovela-grey" />
          <span className="flex min-w-0 flex-1 flex-col">
            <span className="font-medium">{label}</span>
            <span className="text-trovela-grey text-xs">{description}</span>
          </span>
          <ChevronRight aria-hidden="true" className="size-4 text-trovela-grey" />
        </button>
      ))}
    </div>
  );
}
