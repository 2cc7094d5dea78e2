/*
 * Draws one row of the list: a centred line for a system message, otherwise a bubble with avatar,
 * author, time, channels and status around it. MessageRow first works out what is to be shown from
 * the message, its place in the group and the list's settings, then hands finished pieces to the
 * parts. Name, time and badge go either above the bubble or into the foot below, never into both.
 */
import { CheckCheck, Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { useRemotePicture } from "#app/runtime";
import { Badge, cn } from "#ui/foundation";
import type { ChatMessageRow } from "../rules/message-rows";
import { formatChatMessageTime } from "../rules/time-labels";
import type { ChatTimelineMessage } from "../rules/timeline-message";
import { ChannelChip } from "./channel-chip";
import type { ChatMessageListProps } from "./chat-message-list";
import { chatTones } from "./chat-tones";
import { MessageBubble, type MessageBubbleProps, systemTextOf } from "./message-bubble";

/**
 * Picked from the list's own props, because the list passes all of them on and adds the four
 * below.
 */
type MessageRowProps = Pick<
  ChatMessageListProps,
  | "avatarMode"
  | "seenMessageId"
  | "showOwnAuthor"
  | "channelChipMode"
  | "authorPlacement"
  | "fallbackAvatarUrl"
  | "botMascotUrl"
  | "botDisplayName"
  | "onParticipantAvatarClick"
  | "canOpenParticipantProfile"
  | "renderMessageFooter"
  | "renderMessageAddon"
  | "onDeleteMessage"
> & { row: ChatMessageRow; locale: string; own: boolean; bubble: Omit<MessageBubbleProps, "message" | "own"> };

/** A message with who wrote it, when, and what can be done with it. */
export function MessageRow(props: MessageRowProps) {
  const { row, locale, own, bubble, botDisplayName, authorPlacement = "above", avatarMode = "head" } = props;
  const { message, isContinuation, isLastInGroup } = row;
  const { labels } = bubble;
  // System messages leave here, so they have no avatar, channels, delete button or footer.
  if (message.isSystem) {
    return (
      <p className={cn("whitespace-pre-wrap px-8 py-2.5 text-center text-[13px]", chatTones.muted)}>
        {systemTextOf(message, labels)}
      </p>
    );
  }
  const isBot = message.authorKind === "bot";
  // A bot's display name replaces the author's, but an empty one does not.
  const author = (isBot && botDisplayName) || message.author;
  const namesAuthor = !own || props.showOwnAuthor === true;
  // With names above, a continuation shows neither name nor time, as the heading stands over the
  // first message of the group alone.
  const isNamedAbove = namesAuthor && authorPlacement === "above";
  // In a group of three, "head" puts the avatar beside the first message and "tail" beside the
  // third. The others keep an empty column of the same width, so that the bubbles stay in line.
  const showsAvatar = avatarMode === "tail" ? isLastInGroup : !isContinuation;
  const time = <MessageTime message={message} locale={locale} yesterday={labels.yesterday} />;
  const aiBadge = isBot && <Badge variant="secondary">{labels.aiBadge}</Badge>;
  const isSeen = own && props.seenMessageId === message.id;
  // The list wins over the single channel, even when it is empty. Its entries serve as keys and so
  // have to differ from each other.
  const channels = message.channels ?? (message.channel ? [message.channel] : []);
  // A message that is still being sent or has failed offers no deletion, nor does one already
  // deleted or written by somebody else. The button is hidden until the row is hovered or the
  // button has keyboard focus.
  const deleteMessage = own && !message.deleted && !message.localStatus ? props.onDeleteMessage : undefined;
  return (
    <div className={cn("group/message flex gap-2.5", own && "justify-end", isContinuation ? "pt-0.5" : "pt-2.5")}>
      {!own && (
        <div className={cn("flex w-8 shrink-0 flex-col", avatarMode === "tail" ? "justify-end" : "justify-start")}>
          {showsAvatar && <MessageAvatar {...props} author={author} isBot={isBot} />}
        </div>
      )}
      <div className={cn("flex min-w-0 max-w-[72%] flex-col", own ? "items-end" : "items-start")}>
        {isNamedAbove && !isContinuation && (
          <p className={cn("flex items-center gap-1.5 px-0.5 pb-1 text-xs", chatTones.muted)}>
            <span>
              {author} · {time}
            </span>
            {aiBadge}
          </p>
        )}
        {message.isInternalNote && <p className="pb-1 font-medium text-amber-text text-xs">{labels.internalNote}</p>}
        <div className="flex max-w-full items-center gap-1">
          {deleteMessage && (
            <button
              type="button"
              aria-label={labels.deleteMessage}
              title={labels.deleteMessage}
              onClick={() => deleteMessage(message)}
              className={cn(
                "rounded p-1.5 opacity-0 outline-none focus-visible:opacity-100 group-hover/message:opacity-100",
                "focus-visible:ring-2 focus-visible:ring-trovela-blue",
                chatTones.muted,
              )}
            >
              <Trash2 aria-hidden="true" className="size-4" />
            </button>
          )}
          <div className="min-w-0">
            <MessageBubble
              {...bubble}
              message={message}
              own={own}
              isContinuation={isContinuation}
              isLastInGroup={isLastInGroup}
            />
          </div>
        </div>
        {props.renderMessageAddon?.(message)}
        {channels.length > 0 && (
          <div className="flex gap-1 pt-1">
            {channels.map((channel) => (
              <ChannelChip key={channel} channel={channel} mode={props.channelChipMode ?? "label"} labels={labels} />
            ))}
          </div>
        )}
        <MessageFoot
          status={
            (message.localStatus === "sending" && labels.sending) ||
            (message.localStatus === "failed" && <span className={chatTones.danger}>{labels.failed}</span>)
          }
          time={(isLastInGroup || isSeen) && !isNamedAbove && time}
          author={namesAuthor && !isNamedAbove && author}
          badge={!isNamedAbove && aiBadge}
          seen={isSeen && labels.seen}
        />
        {props.renderMessageFooter?.(message)}
      </div>
    </div>
  );
}

type MessageFootProps = { status: ReactNode; time: ReactNode; author: ReactNode; badge: ReactNode; seen: ReactNode };

function MessageFoot({ status, time, author, badge, seen }: MessageFootProps) {
  // Name, badge and "seen" never stand alone: without a status or a time there is no foot. A
  // status replaces all the rest, so a failed message shows just that. The seen message gets its
  // time even in the middle of a group, unless names stand above.
  if (!status && !time) return null;
  return (
    <p className={cn("flex items-center gap-1 px-0.5 pt-1 text-xs", chatTones.muted)}>
      {status || (
        <>
          <span>
            {author && <>{author} · </>}
            {time}
            {seen && <> · {seen}</>}
          </span>
          {badge}
          {seen && <CheckCheck aria-hidden="true" className="size-3.5" />}
        </>
      )}
    </p>
  );
}

type MessageTimeProps = { message: ChatTimelineMessage; locale: string; yesterday: string };

function MessageTime({ message: { createdAt }, locale, yesterday }: MessageTimeProps) {
  // The date has to be valid, since toISOString throws on an invalid one. The tooltip uses the
  // 24-hour clock in every locale, with midnight as hour 0.
  return (
    <time
      dateTime={createdAt.toISOString()}
      title={createdAt.toLocaleString(locale, { dateStyle: "full", timeStyle: "short", hourCycle: "h23" })}
    >
      {formatChatMessageTime(createdAt, locale, { yesterday })}
    </time>
  );
}

function MessageAvatar({
  row: { message },
  author,
  isBot,
  botMascotUrl,
  fallbackAvatarUrl,
  onParticipantAvatarClick,
  canOpenParticipantProfile,
}: MessageRowProps & { author: string; isBot: boolean }) {
  const mascot = isBot ? botMascotUrl : undefined;
  // Empty strings are passed over like missing ones: first the mascot for bots, then the message's
  // own picture, then the fallback. If no picture comes of it, the letter is shown.
  const picture = useRemotePicture(mascot || message.avatarUrl || fallbackAvatarUrl);
  // Spreading splits by code points, so an emoji at the start of a name is not cut in half. "anna"
  // gives "A", an empty name "#".
  const letter = [...author][0]?.toUpperCase() ?? "#";
  const content = picture ? (
    <img src={picture} alt="" className={cn("size-full object-cover", mascot && "origin-top scale-180 object-top")} />
  ) : (
    letter
  );
  const look = cn(
    "flex size-8 items-center justify-center overflow-hidden rounded-full bg-trovela-creme font-semibold text-xs",
  );
  // Needs a handler and a non-empty key. Without canOpenParticipantProfile everyone with a key can
  // be opened; with it, its answer decides.
  const opensProfile =
    onParticipantAvatarClick && message.actorKey && (canOpenParticipantProfile?.(message.actorKey) ?? true);
  if (!opensProfile) {
    return (
      <span aria-hidden="true" className={look}>
        {content}
      </span>
    );
  }
  // The picture has an empty alt text, so the button takes its name for screen readers from the
  // author.
  return (
    <button
      type="button"
      aria-label={author}
      className={look}
      onClick={() => onParticipantAvatarClick(message.actorKey)}
    >
      {content}
    </button>
  );
}
