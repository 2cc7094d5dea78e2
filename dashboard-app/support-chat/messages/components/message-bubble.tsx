/*
 * Draws the bubble of one message: order chip, text with links, call to action, folded email
 * quote, translation and attachments, each only if present. The text is first prepared in a fixed
 * order: system wording, then the split of the email quote, then links, then the removal of an
 * address that the action button already carries. LinkedText draws body, quote and translation
 * alike, so a link behaves the same in all three.
 */
import { ArrowRight, Ellipsis } from "lucide-react";
import { useState } from "react";
import { cn } from "#ui/foundation";
import { readAiCallToAction } from "../rules/ai-call-to-action";
import { splitEmailQuote, splitLinks, type TextPiece, withoutAddress } from "../rules/message-text";
import { chatSystemEventText } from "../rules/system-events";
import type { ChatTimelineMessage } from "../rules/timeline-message";
import { AttachmentTile, type AttachmentTileProps } from "./attachment-tile";
import { type BubbleTones, chatTones } from "./chat-tones";
import type { ChatMessageLabels } from "./message-labels";
import { OrderContextChip } from "./order-context-heading";

/**
 * Serves both the centred line of a system message and the body of a bubble. The "archived" event
 * takes the label conversationClosed.
 */
export const systemTextOf = (message: ChatTimelineMessage, labels: ChatMessageLabels): string =>
  chatSystemEventText(message, {
    resolved: labels.conversationResolved,
    reopened: labels.conversationReopened,
    archived: labels.conversationClosed,
    trackingLinkGuestJoined: labels.trackingLinkGuestJoined,
  });

export type MessageBubbleProps = {
  message: ChatTimelineMessage;
  own: boolean;
  labels: ChatMessageLabels;
  tones: BubbleTones;
  orderContextHref?: string | undefined;
  /**
   * Left out together with isLastInGroup, the bubble is shaped as a message that stands alone.
   */
  isContinuation?: boolean;
  isLastInGroup?: boolean;
  showModerationDetail?: boolean | undefined;
  showMessageTranslations?: boolean | undefined;
  foldEmailQuotes?: boolean | undefined;
  onResolveAttachmentUrl?: AttachmentTileProps["onResolveUrl"];
  /**
   * Told of a click on a link in the text or on the action button. It does not stop the browser,
   * which still opens the address in a new tab.
   */
  onOpenLink?: ((address: string) => void) | undefined;
};

/** Rounded, but for the corners that join the messages of one person. */
function bubbleShape(own: boolean, isContinuation: boolean, isLastInGroup: boolean): string {
  // The corners are logical, so "end" is the right side in left-to-right text and flips with the
  // direction. The viewer's bubbles are tightened at the end side, others at the start side. The
  // top corner changes only in a continuation; the bottom one always does, most strongly in the
  // last message of a group.
  const top = isContinuation && (own ? "rounded-se-md" : "rounded-ss-md");
  const bottom = own
    ? isLastInGroup
      ? "rounded-ee-sm"
      : "rounded-ee-md"
    : isLastInGroup
      ? "rounded-es-sm"
      : "rounded-es-md";
  return cn("w-fit max-w-full rounded-2xl px-3.5 py-2 text-[15px] leading-[21px]", bottom, top);
}

/** What one message says and brings along. */
export function MessageBubble({
  message,
  own,
  labels,
  tones,
  orderContextHref,
  isContinuation = false,
  isLastInGroup = true,
  showModerationDetail,
  showMessageTranslations,
  foldEmailQuotes = false,
  onResolveAttachmentUrl,
  onOpenLink,
}: MessageBubbleProps) {
  const shape = bubbleShape(own, isContinuation, isLastInGroup);
  // Comes before anything else is read, so a deleted message shows neither its attachments nor its
  // order or translation.
  if (message.deleted) {
    return <div className={cn(shape, "border italic", chatTones.border, chatTones.muted)}>{labels.deletedMessage}</div>;
  }
  const { attachments, orderContext, localStatus, channel, channels = [] } = message;
  // A message may name one channel, several or both; email in either place counts.
  const isEmail = channel === "email" || channels.includes("email");
  const text = systemTextOf(message, labels);
  // Without folding, or outside email, the whole text is the body and the empty quote draws no
  // button.
  const { body, quoted } = foldEmailQuotes && isEmail ? splitEmailQuote(text) : { body: text, quoted: "" };
  const action = readAiCallToAction(message);
  // The result can be empty when the message was nothing but the address; the paragraph is then
  // left out, and attachments get no gap above them.
  const pieces = action ? withoutAddress(splitLinks(body), action.href) : splitLinks(body);
  // Blank translations are trimmed to nothing and, like missing ones, draw no section.
  const translation = showMessageTranslations ? message.attributes?.["translation.text"]?.trim() : "";
  const links = { own, onOpenLink };
  // A message on its way is dimmed and a failed one gets a ring; the words for both stand below
  // the bubble, in MessageRow.
  return (
    <div
      className={cn(
        shape,
        own ? tones.own : tones.other,
        localStatus === "sending" && "opacity-70",
        localStatus === "failed" && "ring-1 ring-destructive",
      )}
    >
      {orderContext && (
        <OrderContextChip context={orderContext} heading={labels.orderContext} own={own} href={orderContextHref} />
      )}
      {pieces.length > 0 && <LinkedText pieces={pieces} {...links} />}
      {action && (
        <a
          href={action.href}
          target="_blank"
          rel="noopener noreferrer"
          onClick={() => onOpenLink?.(action.href)}
          className={cn("mt-2 flex w-full items-center gap-3 rounded-lg px-3 py-2", chatTones.accent)}
        >
          <span className="min-w-0 flex-1">
            <span className="block font-semibold text-sm">
              {action.kind === "booking" ? labels.routeActionBooking : labels.routeActionOffer}
            </span>
            <span className="block truncate text-xs">{action.route}</span>
          </span>
          <ArrowRight aria-hidden="true" className="size-4 shrink-0" />
        </a>
      )}
      {quoted && <FoldedQuote text={quoted} labels={labels} {...links} />}
      {translation && (
        <div className="mt-2 border-current/20 border-t pt-2">
          <p className="font-semibold text-caps uppercase opacity-75">{labels.translation}</p>
          <LinkedText pieces={splitLinks(translation)} {...links} />
        </div>
      )}
      {attachments.length > 0 && (
        <div className={cn("flex min-w-0 flex-col gap-2", pieces.length > 0 && "mt-2")}>
          {attachments.map((attachment) => (
            <AttachmentTile
              key={attachment.id}
              attachment={attachment}
              own={own}
              labels={labels}
              showModerationDetail={showModerationDetail}
              onResolveUrl={onResolveAttachmentUrl}
            />
          ))}
        </div>
      )}
    </div>
  );
}

type LinkedTextProps = {
  pieces: readonly TextPiece[];
  own: boolean;
  onOpenLink?: ((address: string) => void) | undefined;
  className?: string;
};

function LinkedText({ pieces, own, onOpenLink, className }: LinkedTextProps) {
  // Plain pieces are handed to React as strings, so markup typed into a message appears as
  // written. Line breaks are kept and long words may break anywhere. The tooltip holds the full
  // address, since the label can differ from it.
  return (
    <p className={cn("whitespace-pre-wrap [overflow-wrap:anywhere]", className)}>
      {pieces.map((piece, index) =>
        typeof piece === "string" ? (
          piece
        ) : (
          <a
            // biome-ignore lint/suspicious/noArrayIndexKey: a text never changes its order.
            key={index}
            href={piece.href}
            title={piece.href}
            target="_blank"
            rel="noopener noreferrer"
            onClick={() => onOpenLink?.(piece.href)}
            className={cn("underline underline-offset-2", own ? chatTones.ownLink : chatTones.otherLink)}
          >
            {piece.label}
          </a>
        ),
      )}
    </p>
  );
}

type FoldedQuoteProps = Omit<LinkedTextProps, "pieces"> & { text: string; labels: ChatMessageLabels };

function FoldedQuote({ text, labels, ...links }: FoldedQuoteProps) {
  // Each quote starts closed and keeps its own state. Its links are not split out until it is
  // opened.
  const [isOpen, setOpen] = useState(false);
  const label = isOpen ? labels.hideTrimmedContent : labels.showTrimmedContent;
  return (
    <>
      <button
        type="button"
        aria-expanded={isOpen}
        aria-label={label}
        title={label}
        onClick={() => setOpen(!isOpen)}
        className={cn("mt-1 rounded px-1.5", chatTones.mutedSurface, chatTones.muted)}
      >
        <Ellipsis aria-hidden="true" className="size-4" />
      </button>
      {isOpen && <LinkedText pieces={splitLinks(text)} className="mt-1 opacity-75" {...links} />}
    </>
  );
}
