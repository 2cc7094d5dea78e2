/*
 * Draws the order chat as a dialog, with a header in the fleet's colour above a body chosen by the
 * chat's status. Messages, status and sending come from useSharedOrderChat, while the panel itself
 * keeps only the text being typed. Closing and minimizing are left to the owner through callbacks.
 * With open set to false the same elements are still rendered but inert, so the typed text
 * survives as long as the panel stays mounted.
 */
import { Minus, X } from "lucide-react";
import { type CSSProperties, type ReactNode, useEffect, useRef, useState } from "react";
import type { SharedOrderChatTarget } from "#app/runtime/support-widget";
import { ChatMessageList, useChatMessageLabels } from "#app/support-chat/messages/components";
import { InboxComposer } from "#app/support-chat/thread";
import { useTranslations } from "#ui/environment";
import { Spinner } from "#ui/foundation";
import { SupportErrorCard } from "../thread";
import { brandInitials, sharedOrderChatTheme } from "./brand";
import { useSharedOrderChat } from "./use-shared-order-chat";

type SharedOrderChatPanelProps = {
  locale: string;
  target: SharedOrderChatTarget;
  open: boolean;
  onClose: () => void;
  onMinimize: () => void;
};

/** A chat with the fleet for whoever follows an order through its link, in the fleet's colour. */
export function SharedOrderChatPanel({ locale, target, open, onClose, onMinimize }: SharedOrderChatPanelProps) {
  const { shareToken, brand } = target;
  const t = useTranslations("supportChat");
  const tWidget = useTranslations("supportWidget");
  const tThread = useTranslations("dashboardInbox.thread");
  const labels = useChatMessageLabels();
  const chat = useSharedOrderChat({
    shareToken,
    active: open,
    otherVisitorLabel: tWidget("otherVisitor"),
    youLabel: tWidget("you"),
  });
  const [text, setText] = useState("");
  const panel = useRef<HTMLDivElement>(null);
  // Effects run after the commit that takes inert away, and an inert element cannot take focus.
  // With focus inside the dialog, Escape reaches its key handler without a click first.
  useEffect(() => {
    if (open) panel.current?.focus();
  }, [open]);

  async function send(): Promise<void> {
    const typed = text;
    // Blank text and a second send during the first are ignored, and the field keeps what it
    // holds.
    if (!typed.trim() || chat.sending) return;
    // The field is emptied before the wait so that the visitor can go on writing. If "Hello" fails
    // while "Wait" has been typed, "Wait" stays; "Hello" comes back only into an empty field.
    setText("");
    // A message that did not arrive stays in the list and comes back into the field.
    if (!(await chat.send(typed))) setText((later) => later || typed);
  }

  // Called as a plain function, not used as a component. As a component it would be a new type at
  // each render, and React would remount the composer and lose its focus.
  const content = (): ReactNode => {
    switch (chat.status) {
      case "loading":
        return (
          <p role="status" className="flex flex-1 items-center justify-center gap-2 text-sm text-trovela-grey">
            <Spinner className="size-5" />
            {t("connecting")}
          </p>
        );
      // The only status with a retry button; the two below show a plain text.
      case "error":
        return (
          <SupportErrorCard
            title={t("unavailableTitle")}
            message={t("connectErrorBody")}
            retryLabel={t("retry")}
            emailLabel={t("emailSupport")}
            onRetry={chat.retry}
          />
        );
      // The status is part of the translation key, so order.unavailable and order.closed must
      // exist under those names.
      case "unavailable":
      case "closed":
        return (
          <p
            role="status"
            className="flex flex-1 items-center justify-center p-8 text-center text-sm text-trovela-grey"
          >
            {tWidget(`order.${chat.status}`)}
          </p>
        );
      // Stands for "ready", the one status left. A status added later would also land here and
      // show the composer until it gets a case of its own.
      default:
        // Attachments are switched off, which is why the list is empty and the three file handlers
        // do nothing.
        return (
          <>
            <ChatMessageList
              messages={chat.messages}
              currentActorKey={chat.actorKey}
              locale={locale}
              containerClassName="px-4"
              labels={{ ...labels, today: t("today"), yesterday: t("yesterday") }}
              emptyMessage={tWidget("order.empty", { name: brand.name })}
            />
            <InboxComposer
              className="px-4 pb-4"
              value={text}
              onChange={setText}
              onSend={send}
              onQueueFiles={() => {}}
              onRemoveAttachment={() => {}}
              onRetryAttachment={() => {}}
              attachments={[]}
              sending={chat.sending}
              composerLabels={{ placeholder: tThread("sendPlaceholder"), send: tThread("send") }}
              attachmentsEnabled={false}
            />
          </>
        );
    }
  };

  // The focus ring uses the current text colour and so follows the header's letters, dark or
  // white.
  const button =
    "flex size-9 shrink-0 items-center justify-center rounded-md outline-none hover:bg-white/15 focus-visible:ring-2 focus-visible:ring-current";
  // For a colour that cannot be used the theme is undefined and no variables are set on this
  // element; the classes name fallback values for that case.
  return (
    <div
      ref={panel}
      role="dialog"
      aria-label={t("sharedOrderChatLauncherLabel", { name: brand.name })}
      tabIndex={-1}
      data-state={open ? "open" : "closed"}
      inert={!open}
      style={sharedOrderChatTheme(brand.color) as CSSProperties}
      onKeyDown={(event) => {
        if (event.key !== "Escape") return;
        // Keeps handlers further out from acting on the same key press. Escape minimizes the chat
        // and does not call onClose.
        event.stopPropagation();
        onMinimize();
      }}
      className="scw-panel fixed end-6 bottom-22 z-(--layer-popup) flex h-[min(620px,calc(100dvh-7rem))] w-96 flex-col overflow-hidden rounded-2xl bg-[var(--scw-surface-muted,#f4f5f7)] text-[var(--scw-fg,#192338)] shadow-panel outline-none max-sm:inset-0 max-sm:h-auto max-sm:w-auto max-sm:rounded-none"
    >
      <header className="flex h-16 shrink-0 items-center gap-2.5 bg-[var(--scw-header,#192338)] px-3 text-[var(--scw-header-fg,#fff)]">
        <span
          aria-hidden="true"
          className="flex size-9 items-center justify-center rounded-full border border-current/40 font-semibold text-sm"
        >
          {brandInitials(brand.name)}
        </span>
        <h2 className="min-w-0 flex-1 truncate font-semibold text-sm">{brand.name}</h2>
        <button type="button" aria-label={t("minimize")} title={t("minimize")} onClick={onMinimize} className={button}>
          <Minus aria-hidden="true" className="size-5" />
        </button>
        <button
          type="button"
          aria-label={tWidget("close")}
          title={tWidget("close")}
          onClick={onClose}
          className={button}
        >
          <X aria-hidden="true" className="size-5" />
        </button>
      </header>
      {content()}
    </div>
  );
}
