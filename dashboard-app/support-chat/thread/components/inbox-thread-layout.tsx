/*
 * Lays out a conversation as a column with the header on top, the messages below it and the
 * composer at the foot, and an optional panel at the side. It keeps no state. The props for the
 * message list are named one by one, and whatever remains after them goes to the composer as a
 * group. A further prop for the list therefore has to be added to the type, the parameters and the
 * list element alike, or it ends up with the composer.
 */
import type { ReactNode } from "react";
import type { ChatMessageLabels } from "#app/support-chat/messages/components";
import { ChatMessageList, type ChatMessageListProps } from "#app/support-chat/messages/components";
import { cn } from "#ui/foundation";
import { InboxComposer, type InboxComposerProps } from "./inbox-composer";

/**
 * Joins the chosen props of the list with those of the composer. The composer's className is left
 * out because there are three places to style, each with a class prop of its own.
 */
type InboxThreadLayoutProps = Pick<
  ChatMessageListProps,
  | "messages"
  | "currentActorKey"
  | "ownActorKeys"
  | "locale"
  | "loading"
  | "error"
  | "emptyState"
  | "seenMessageId"
  | "showMessageTranslations"
  | "onParticipantAvatarClick"
  | "canOpenParticipantProfile"
  | "getOrderContextHref"
  | "onResolveAttachmentUrl"
  | "onDeleteMessage"
> &
  Omit<InboxComposerProps, "className"> & {
    header: ReactNode;
    messageListLabels: ChatMessageLabels;
    /** Scrolls away with the first messages. */
    threadLeading?: ReactNode;
    /** Stays above the messages. */
    topNotice?: ReactNode;
    /**
     * Shown from a width of 64rem, measured on the surrounding section and not on the window.
     * Below that it is hidden by CSS only, so it stays mounted and its hooks still run.
     */
    aside?: ReactNode;
    /** Takes the place of the field to write in where nobody may write. */
    closedNotice?: ReactNode;
    /**
     * Goes on the outer section, which is also the container that the width of the aside is
     * measured against.
     */
    cardClassName?: string | undefined;
    listClassName?: string;
    composerClassName?: string;
  };

/**
 * Kept outside the component so that the list gets the same object on each render. The colour
 * after the comma applies where the page does not set the variable.
 */
const tones = {
  other: "bg-[var(--scw-bubble-other,#f0f2f5)] text-[var(--scw-bubble-other-fg,var(--color-trovela-900))]",
};

/** A conversation on the screen: its messages, the field to write in, and beside them what it is about. */
export function InboxThreadLayout({
  header,
  messageListLabels,
  threadLeading,
  topNotice,
  aside,
  closedNotice,
  cardClassName,
  listClassName,
  composerClassName,
  messages,
  currentActorKey,
  ownActorKeys,
  locale,
  loading,
  error,
  emptyState,
  seenMessageId,
  showMessageTranslations,
  onParticipantAvatarClick,
  canOpenParticipantProfile,
  getOrderContextHref,
  onResolveAttachmentUrl,
  onDeleteMessage,
  ...composer
}: InboxThreadLayoutProps) {
  // The two notices cross over here: topNotice stands above the list, while threadLeading is
  // handed to the list as its own topNotice. The composer gives way to closedNotice unless that is
  // null or undefined, so passing false would leave neither of them on the screen.
  return (
    <section className={cn("@container flex h-full min-h-0 min-w-0 flex-col bg-white", cardClassName)}>
      {header}
      <div className="flex min-h-0 flex-1">
        <div className="flex min-w-0 flex-1 flex-col">
          {topNotice}
          <ChatMessageList
            messages={messages}
            currentActorKey={currentActorKey}
            ownActorKeys={ownActorKeys ?? []}
            locale={locale}
            loading={loading ?? false}
            error={error}
            emptyState={emptyState}
            seenMessageId={seenMessageId}
            showMessageTranslations={showMessageTranslations}
            onParticipantAvatarClick={onParticipantAvatarClick}
            canOpenParticipantProfile={canOpenParticipantProfile}
            getOrderContextHref={getOrderContextHref}
            onResolveAttachmentUrl={onResolveAttachmentUrl}
            onDeleteMessage={onDeleteMessage}
            labels={messageListLabels}
            topNotice={threadLeading}
            avatarMode="tail"
            bubbleTones={tones}
            containerClassName={listClassName}
          />
          {closedNotice ?? <InboxComposer {...composer} className={composerClassName} />}
        </div>
        {aside && <div className="@min-[64rem]:flex hidden min-h-0 shrink-0">{aside}</div>}
      </div>
    </section>
  );
}
