/*
 * Lays out a whole conversation as a scrolling log, or in its place an error, placeholders or an
 * empty state. Messages are turned into rows that know their day and group, and each row is drawn
 * by MessageRow with settings shared by all bubbles. The scroll hook holds the position: a new
 * last message asks it to go to the bottom, and loading older ones runs through it so that the
 * view can be kept. The hooks stand before the early returns and run in whichever state is shown.
 */
import { MessageCircle } from "lucide-react";
import { Fragment, type ReactNode, useLayoutEffect, useMemo, useState } from "react";
import { useToday } from "#app/runtime";
import { cn, Spinner } from "#ui/foundation";
import { chatMessageRows } from "../rules/message-rows";
import { deviceTimeZone, formatChatDay } from "../rules/time-labels";
import type { ChatOrderContext, ChatTimelineMessage } from "../rules/timeline-message";
import { BUBBLE_TONES, type BubbleTones, chatTones } from "./chat-tones";
import { type ChatMessageLabels, withDefaultLabels } from "./message-labels";
import { MessageRow } from "./message-row";
import { useChatScroll } from "./use-chat-scroll";

export type ChatMessageListProps = {
  /** Oldest first. */
  messages: readonly ChatTimelineMessage[];
  /**
   * Compared with the actorKey of each message to decide which side it stands on.
   */
  currentActorKey: string;
  /** Further names under which the viewer writes. */
  ownActorKeys?: readonly string[];
  locale: string;
  bubbleTones?: Partial<BubbleTones>;
  loading?: boolean;
  error?: ReactNode;
  emptyState?: ReactNode;
  emptyMessage?: string;
  /**
   * Which message of a group carries the avatar: its first ("head", the default) or its last
   * ("tail").
   */
  avatarMode?: "head" | "tail";
  seenMessageId?: string | undefined;
  showOwnAuthor?: boolean;
  channelChipMode?: "label" | "icon";
  authorPlacement?: "above" | "timestamp";
  fallbackAvatarUrl?: string;
  botMascotUrl?: string;
  botDisplayName?: string;
  topNotice?: ReactNode;
  bottomContent?: ReactNode;
  hasOlder?: boolean;
  loadingOlder?: boolean;
  /**
   * The button for older messages needs both this and hasOlder.
   */
  onLoadOlder?: () => Promise<unknown>;
  labels?: Partial<ChatMessageLabels>;
  showModerationDetail?: boolean;
  showMessageTranslations?: boolean | undefined;
  foldEmailQuotes?: boolean;
  containerClassName?: string | undefined;
  onParticipantAvatarClick?: ((actorKey: string) => void) | undefined;
  canOpenParticipantProfile?: ((actorKey: string) => boolean) | undefined;
  getOrderContextHref?: ((context: ChatOrderContext) => string | undefined) | undefined;
  onResolveAttachmentUrl?: ((attachmentId: string) => Promise<string | null | undefined>) | undefined;
  /**
   * Drawn below the status line of a message, whereas the addon comes right under the bubble.
   * System messages get neither.
   */
  renderMessageFooter?: (message: ChatTimelineMessage) => ReactNode;
  renderMessageAddon?: (message: ChatTimelineMessage) => ReactNode;
  onOpenMessageLink?: (address: string) => void;
  onDeleteMessage?: ((message: ChatTimelineMessage) => void) | undefined;
};

/** A conversation, however it was held: every chat of the dashboard shows its messages with this list. */
export function ChatMessageList(props: ChatMessageListProps) {
  const { messages, currentActorKey, ownActorKeys = [], locale, loading, error, containerClassName } = props;
  // Remembered by the identity of the given object, so a caller that builds a new one in each
  // render has the texts merged each time.
  const labels = useMemo(() => withDefaultLabels(props.labels), [props.labels]);
  const rows = useMemo(() => chatMessageRows(messages), [messages]);
  // What was written "Today" is from "Yesterday" after midnight.
  useToday(deviceTimeZone());
  // Held as state, not as a plain ref: the element appears only once there are messages, and
  // setting state renders again so that the scroll hook receives it.
  const [content, setContent] = useState<HTMLDivElement | null>(null);
  const { onScroll, preserveOnPrepend, scrollRef, stickToBottom } = useChatScroll({ content });
  // An empty key belongs to nobody. Without that check, a viewer whose own key is still empty
  // would own each message that lacks one.
  const isOwn = ({ actorKey }: ChatTimelineMessage) =>
    actorKey !== "" && (actorKey === currentActorKey || ownActorKeys.includes(actorKey));

  const last = messages.at(-1);
  const lastId = last?.id ?? "";
  const isLastOwn = last !== undefined && isOwn(last);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new last message moves the view, whoever wrote the one before.
  useLayoutEffect(() => {
    // Own messages force the view down; for those of others the hook decides. Older messages put
    // in front leave lastId as it was, so they do not trigger this.
    if (lastId) stickToBottom({ force: isLastOwn });
  }, [lastId, stickToBottom]);

  const container = cn("thin-scrollbar min-h-0 flex-1 overflow-y-auto px-6 py-4", containerClassName);
  // An error takes the place of the whole list, even when messages are already there.
  if (error) {
    return (
      <div className={container}>
        <div role="alert" className="rounded-lg border border-red-border bg-red-bg px-4 py-3 text-red-text text-sm">
          {error}
        </div>
      </div>
    );
  }
  // Placeholders appear only while there is nothing to show, so loading again keeps the messages
  // in view. An emptyState of null or undefined falls back to the usual icon and text.
  if (messages.length === 0) {
    if (loading) return <LoadingMessages className={container} />;
    return (
      <div className={cn(container, "flex flex-col")}>
        {props.topNotice}
        {props.emptyState ?? (
          <div className={cn("flex h-full flex-col items-center justify-center gap-3 text-sm", chatTones.muted)}>
            <MessageCircle aria-hidden="true" className="size-6" />
            {props.emptyMessage ?? labels.emptyThread}
          </div>
        )}
      </div>
    );
  }

  const { onLoadOlder, getOrderContextHref } = props;
  // The part of the bubble's props that is the same in all rows. Tones are merged one by one: a
  // caller that sets just "own" keeps the usual "other".
  const bubble = {
    labels,
    tones: { ...BUBBLE_TONES, ...props.bubbleTones },
    showModerationDetail: props.showModerationDetail,
    showMessageTranslations: props.showMessageTranslations,
    foldEmailQuotes: props.foldEmailQuotes,
    onResolveAttachmentUrl: props.onResolveAttachmentUrl,
    onOpenLink: props.onOpenMessageLink,
  };
  return (
    <div ref={scrollRef} role="log" aria-live="polite" onScroll={onScroll} className={container}>
      {/* Few messages stand at the bottom, next to where one writes. */}
      <div ref={setContent} className="flex min-h-full flex-col justify-end">
        {props.hasOlder && onLoadOlder && (
          <button
            type="button"
            disabled={props.loadingOlder}
            onClick={() => preserveOnPrepend(onLoadOlder)}
            className={cn("flex items-center gap-2 self-center p-2 text-xs underline", chatTones.muted)}
          >
            {props.loadingOlder && <Spinner className="size-3.5" />}
            {props.loadingOlder ? labels.loadingOlder : labels.loadOlder}
          </button>
        )}
        {props.topNotice}
        {rows.map((row) => {
          const { message, showDateSep } = row;
          // Stays undefined when the message has no order or the caller offers no address. The
          // row's key prefers localId, so a row keeps its state if the message's id changes while
          // its localId stays.
          const href = message.orderContext && getOrderContextHref?.(message.orderContext);
          return (
            <Fragment key={message.localId ?? message.id}>
              {showDateSep && (
                <p className={cn("py-3 text-center text-xs", chatTones.muted)}>
                  {formatChatDay(message.createdAt, locale, labels)}
                </p>
              )}
              <MessageRow
                {...props}
                row={row}
                own={isOwn(message)}
                locale={locale}
                bubble={{ ...bubble, orderContextHref: href }}
              />
            </Fragment>
          );
        })}
        {props.bottomContent}
      </div>
    </div>
  );
}

function LoadingMessages({ className }: { className: string }) {
  // Four grey bubbles, by turns from the other side and from the viewer, set at the bottom like
  // real messages.
  return (
    <div aria-busy="true" className={cn(className, "flex flex-col justify-end gap-4")}>
      {[false, true, false, true].map((own, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they never change.
        <div key={index} className={cn("flex animate-pulse items-end gap-2.5", own && "justify-end")}>
          {!own && <span className={cn("size-8 rounded-full", chatTones.skeleton)} />}
          <span className="flex flex-col gap-1.5">
            {!own && <span className={cn("h-3 w-20 rounded", chatTones.skeleton)} />}
            <span className={cn("h-10 w-56 rounded-2xl", chatTones.skeleton)} />
          </span>
        </div>
      ))}
    </div>
  );
}
