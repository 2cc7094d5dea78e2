/*
 * Puts together the whole view of one conversation: header, notices, messages, composer and the
 * dialog for deleting a message. The thread query supplies the conversation, its messages and the
 * attachment policy, while the send hook holds the draft, the files and the messages still on
 * their way. Until the conversation is loaded, the header lives on what the caller passed as
 * props; after that the header model takes over. Changes flow back in two ways: a deletion is
 * merged into the loaded thread, whereas menu actions and e-mail decisions fetch it again.
 */
import { Bot, X } from "lucide-react";
import { type ComponentType, type ReactNode, useEffect, useRef, useState } from "react";
import { useChange } from "#app/runtime/changes";
import { hasFailedToLoad } from "#app/runtime/queries";
import { readAnew } from "#app/runtime/records";
import { chatAttachmentErrorText } from "#app/support-chat/attachments";
import { deleteChatMessage } from "#app/support-chat/client";
import {
  type ChatTimelineMessage,
  chatAuthorLabel,
  conversationHeaderModel,
  conversationSort,
  mergeChatMessages,
  normalizeChatMessage,
  resolveChatAttachmentPolicy,
  withOutgoing,
  workspaceViewer,
} from "#app/support-chat/messages";
import { useChatMessageLabels } from "#app/support-chat/messages/components";
import { type Conversation, ConversationStatus } from "#sdk/gen/communications/v1/conversations_pb";
import type { Participant } from "#sdk/gen/communications/v1/participants_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";
import { ConfirmDialog } from "#ui/overlays";
import { LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { useInboxThread } from "../data/use-inbox-thread";
import type { OrganizationMember } from "../data/use-organization-members";
import { useSendMessage } from "../data/use-send-message";
import { aiPartIn } from "../rules/ai-part";
import { deleteRefusalKey } from "../rules/chat-refusal";
import { InboxAttachMenu } from "./inbox-attach-menu";
import { InboxEmptyHint } from "./inbox-empty-hint";
import { InboxThreadHeader, type InboxThreadKind } from "./inbox-thread-header";
import { InboxThreadLayout } from "./inbox-thread-layout";
import { OrderChatContextPanel } from "./order-chat-context-panel";
import { OrderRouteStrip } from "./order-route-strip";
import { SavedRepliesButton } from "./saved-replies-button";
import { ThreadMenu } from "./thread-menu";

/** What came by e-mail, above its conversation. */
export type EmailNotice = ComponentType<{
  conversation: Conversation;
  organizationId: string;
  actorKey: string;
  orderDetailBasePath: string;
  onDecided: () => void;
}>;

export type ConversationThreadProps = {
  EmailNotice: EmailNotice;
  conversationId: string;
  organizationId: string;
  /** Under which name the user reads and writes here: his own, or the dispatch desk's. */
  actorKey: string;
  /**
   * The order counts: the first key is taken as the user's own, and writing under another one is
   * treated as writing for the dispatch desk.
   */
  ownActorKeys: readonly string[];
  userName: string;
  userAvatarUrl: string;
  /** As the list has it, until the conversation is there. */
  title: string;
  orderDetailBasePath: string;
  visible?: boolean;
  /** Somebody comes from another page to write, as from a driver's profile. */
  isWrittenAtOnce?: boolean;
  conversationAvatarUrl?: string;
  isGroup?: boolean;
  isOfOrder?: boolean;
  participantCount?: number;
  members?: readonly OrganizationMember[];
  /**
   * Called after a reload set off by the menu or the e-mail notice, and after a deletion.
   */
  onConversationUpdated?: () => void;
  onParticipantAvatarClick?: (actorKey: string) => void;
  canOpenParticipantProfile?: (actorKey: string) => boolean;
  onParticipantsResolved?: (participants: readonly Participant[]) => void;
  /**
   * Without it the header has no close button.
   */
  onClose?: (() => void) | undefined;
  canLeave?: boolean;
  onLeftConversation?: () => void;
  onConversationHidden?: () => void;
  /**
   * A caller that passes this takes over the header: none is drawn here, and title, subtitle,
   * avatar and the menu in actions are left to the caller to show.
   */
  onHeaderChange?: (header: {
    title: string;
    subtitle: string;
    avatarUrl: string;
    kind: InboxThreadKind;
    actions: ReactNode;
  }) => void;
  containerClassName?: string;
};

/**
 * Locked and archived conversations both count as closed, and a notice to that effect is handed to
 * the layout.
 */
const isClosed = ({ state }: Conversation) =>
  state === ConversationStatus.LOCKED || state === ConversationStatus.ARCHIVED;

/** One conversation: to read, to answer, and to act on. */
export function ConversationThread(props: ConversationThreadProps) {
  const { conversationId, organizationId, actorKey, ownActorKeys, orderDetailBasePath, members = [], onClose } = props;
  const {
    visible = true,
    isWrittenAtOnce = false,
    onHeaderChange,
    onParticipantsResolved,
    onConversationUpdated,
  } = props;
  const t = useTranslations("dashboardInbox");
  const tScreen = useTranslations("inboxScreen");
  const tAttachment = useTranslations("inboxScreen.attachment");
  const tChat = useTranslations("chatPresentation");
  const locale = useLocale();
  const labels = useChatMessageLabels();
  const attachMenu = useRef<{ open: () => void }>(null);
  // Shared by the composer, the saved replies and the focus effect below, which all work on the
  // same textarea.
  const field = useRef<HTMLTextAreaElement>(null);
  const [toDelete, setToDelete] = useState<ChatTimelineMessage>();
  const thread = useInboxThread({ organizationId, conversationId, actorKey, ownActorKeys, visible });
  const { data, isError, isLoading, isFetching, refetch } = thread;
  const conversation = data?.conversation;
  // The composer needs a policy from the first render on, so a default one stands in until the
  // thread's own has arrived.
  const policy = data?.policy ?? resolveChatAttachmentPolicy(undefined);
  const { text, setText, outgoing, hasFailed, files, send } = useSendMessage({
    organizationId,
    conversationId,
    actorKey,
    userName: props.userName,
    userAvatarUrl: props.userAvatarUrl,
    policy,
    // The title is declared further down. That works because this runs only after the render has
    // passed that line; reading it directly here would throw.
    onUnseenFailure: () => toast.error(tScreen("composer.failedElsewhere", { title })),
  });

  // With own keys ["a", "b"], writing as "b" is a desk chat and writing as "a" is not. It changes
  // the composer's placeholder.
  const isDeskChat = actorKey !== ownActorKeys[0];
  const sort = conversation && conversationSort(conversation);
  const isOrderChat = sort === "order";
  const viewer = conversation ? workspaceViewer(conversation, ownActorKeys) : "dashboard";
  // Also called before the conversation is there. Opening a profile is refused by default unless
  // the caller says for whom it is possible.
  const model = conversationHeaderModel(conversation, {
    currentActorKey: actorKey,
    ownActorKeys,
    viewer,
    t: tChat,
    actions: { call: true, viewOrder: true, openProfile: props.canOpenParticipantProfile ?? (() => false) },
  });
  // This and the next lines switch from props to the loaded conversation, so the header can be
  // filled before the first answer. Once loaded, the conversation wins even where the props said
  // otherwise.
  const title = conversation ? model.title : props.title;
  const isGroup = conversation ? model.isGroup : (props.isGroup ?? false);
  const isOfOrder = conversation ? isOrderChat : props.isOfOrder;
  // Order comes before group: an order chat with many participants is still "order", and so keeps
  // the call and profile actions that the header withholds from groups.
  const kind = isOfOrder ? "order" : isGroup ? "group" : "direct";
  // Before loading, a group with participantCount 5 shows that count; a direct chat, or a count of
  // 0 or none, shows nothing.
  const subtitle = conversation
    ? model.subtitle
    : isGroup && props.participantCount
      ? t("thread.participants", { count: props.participantCount })
      : "";
  // An empty order id stays an empty string, which becomes undefined where the header takes it, so
  // no link leads to a missing order. Ids are encoded: "A/1" becomes "A%2F1".
  const hrefOf = (orderId: string) => orderId && `${orderDetailBasePath}?orderId=${encodeURIComponent(orderId)}`;
  const orderHref = hrefOf(model.orderId);
  // The model may give an empty string, hence || before the caller's picture.
  const avatarUrl = model.avatarUrl || (props.conversationAvatarUrl ?? "");

  const participants = conversation?.participants;
  // A customer viewing the conversation gets no notice about the AI's part in it.
  const aiPart = viewer === "customer" ? undefined : aiPartIn(data?.messages ?? []);
  // Waits until participants are loaded. It runs again when the callback changes, so a caller that
  // sets state in it should keep the function stable.
  useEffect(() => {
    if (participants) onParticipantsResolved?.(participants);
  }, [participants, onParticipantsResolved]);

  // Runs on mount and when isWrittenAtOnce changes, not with each keystroke; otherwise the caret
  // would jump to the end while the user edits in the middle.
  useEffect(() => {
    if (!field.current) return;
    // A draft that was kept goes on at its end.
    const end = field.current.value.length;
    field.current.setSelectionRange(end, end);
    const { activeElement, body } = document;
    // Focus is free when nothing holds it, which is when the body is the active element. Someone
    // who came to write may also take it from a link or button, but not from another input or
    // textarea, where typing would be interrupted.
    const isFree = activeElement === body || (isWrittenAtOnce && !activeElement?.matches("input, textarea"));
    // On phones the keyboard would cover what one came to read.
    if (isFree && window.matchMedia("(pointer: fine)").matches) field.current.focus({ preventScroll: true });
  }, [isWrittenAtOnce]);

  // Brings both sides up to date: the thread here and whatever the caller keeps about the
  // conversation.
  const reload = () => {
    refetch();
    onConversationUpdated?.();
  };
  // Built once and used in one of two places: inside the header drawn here, or as actions for the
  // caller's header. It needs the loaded conversation, so there is no menu before that.
  const menu = conversation && (
    <ThreadMenu
      conversation={conversation}
      organizationId={organizationId}
      actorKey={actorKey}
      isGroup={isGroup}
      orderId={model.orderId}
      members={members}
      canLeave={props.canLeave ?? false}
      canCreateCase={isOrderChat}
      onUpdated={reload}
      onLeft={() => props.onLeftConversation?.()}
      onHidden={() => props.onConversationHidden?.()}
    />
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: the actions are new with each drawing; they change with the conversation.
  useEffect(() => {
    // Like the participants callback, this one should stay stable, or the effect runs with each
    // render and may set off another one.
    onHeaderChange?.({ title, subtitle, avatarUrl, kind, actions: menu });
  }, [title, subtitle, avatarUrl, kind, conversation, onHeaderChange]);

  // Deletes one message, by the id that the confirm dialog hands over.
  const deletion = useChange({
    send: async (messageId: string) => {
      const deleted = await deleteChatMessage({ organizationId, conversationId, messageId, actorKey });
      // The deleted message comes back in the raw form and is normalized, because the snapshot
      // holds timeline messages.
      return deleted && normalizeChatMessage(deleted, new Map());
    },
    // Looks in a fresh copy of the thread for the message with its deleted mark. A message that is
    // still there undeleted gives undefined, so its mere presence is not taken for success.
    ifUnanswered: async (messageId) =>
      (await readAnew(thread)).messages.find(({ id, deleted }) => id === messageId && deleted),
    onSuccess(shown) {
      if (shown) {
        // Merges the one message into the snapshot, so the list shows the deletion without another
        // request.
        thread.update((snapshot) => ({ ...snapshot, messages: mergeChatMessages(snapshot.messages, [shown]) }));
      }
      // Stands outside the condition, so the caller is told even when no message came back to
      // merge.
      onConversationUpdated?.();
    },
    // The refusal is turned into a translation key, so the toast can name the reason.
    onError: (error) => toast.error(t(`thread.${deleteRefusalKey(error)}`)),
    // The dialog is open as long as toDelete is set; clearing it here closes the dialog after a
    // failure too, and the toast then carries the error.
    onSettled: () => setToDelete(undefined),
  });

  // Fetches the whole thread again to get a current preview address for one attachment. It reads
  // the refetch result and not data, which still holds what this render saw. If the attachment is
  // gone or nothing was loaded, the result is undefined.
  const resolveAttachment = async (attachmentId: string) => {
    const fresh = await refetch();
    const attachments = fresh.data?.messages.flatMap((message) => message.attachments);
    return attachments?.find(({ id }) => id === attachmentId)?.previewUrl;
  };

  // Gives each message the author label to show: the name, else the role, else what the message
  // already carried. Outgoing messages are added later, in the layout's props, and do not pass
  // through here.
  const messages = (data?.messages ?? []).map((message) => {
    const { name, roleLabel } = chatAuthorLabel(message, {
      participants: participants ?? [],
      t: tChat,
      orderConversation: isOrderChat,
    });
    return { ...message, author: name || roleLabel || message.author };
  });
  const error = hasFailedToLoad(thread) && <LoadFailure inline message={t("thread.loadFailed")} onRetry={refetch} />;
  // One line serves both kinds of error, and a failed send comes first; a file's error shows only
  // when no send has failed.
  const sendError = hasFailed
    ? t("thread.sendFailed")
    : files.error && chatAttachmentErrorText(files.error, policy, tAttachment);
  return (
    <>
      <InboxThreadLayout
        cardClassName={props.containerClassName}
        header={
          // Whoever takes the header shows it himself.
          !onHeaderChange && (
            <InboxThreadHeader
              title={title}
              subtitle={subtitle}
              kind={kind}
              avatarUrl={avatarUrl}
              avatarLabel={conversation && model.avatarLabel}
              loading={isFetching && !isLoading && isError}
              counterpartyActorKey={model.counterpartyActorKey}
              // In a group, nobody could tell whose profile opens, or whom he calls.
              canOpenProfile={kind !== "group" && model.canOpenProfile}
              onOpenProfile={props.onParticipantAvatarClick}
              counterpartyPhone={model.phone}
              canCall={kind !== "group" && model.canCall}
              orderHref={orderHref || undefined}
              canViewOrder={model.canViewOrder}
              leading={
                onClose && (
                  <button
                    type="button"
                    aria-label={t("thread.close")}
                    title={t("thread.close")}
                    className={cn(buttonVariants({ variant: "ghost", size: "chat" }), "size-9 px-0")}
                    onClick={onClose}
                  >
                    <X aria-hidden="true" />
                  </button>
                )
              }
            >
              {menu}
            </InboxThreadHeader>
          )
        }
        topNotice={
          <>
            {model.orderId && (
              <OrderRouteStrip orderId={model.orderId} href={orderHref || undefined} className="@min-[64rem]:hidden" />
            )}
            {aiPart && (
              <p role="status" className="flex items-center gap-2 border-b bg-trovela-surface px-6 py-2 text-sm">
                <Bot aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
                {t(`thread.${aiPart}`)}
              </p>
            )}
          </>
        }
        threadLeading={
          sort === "email_review" &&
          conversation && (
            <props.EmailNotice
              conversation={conversation}
              organizationId={organizationId}
              actorKey={actorKey}
              orderDetailBasePath={orderDetailBasePath}
              onDecided={reload}
            />
          )
        }
        aside={
          model.orderId && (
            <OrderChatContextPanel
              orderId={model.orderId}
              orderLabel={model.orderLabel}
              participants={participants ?? []}
            />
          )
        }
        closedNotice={
          conversation && isClosed(conversation) ? (
            <p className="border-t px-6 py-4 text-center text-sm text-trovela-grey">{tScreen("composer.closed")}</p>
          ) : undefined
        }
        messages={withOutgoing(messages, outgoing)}
        currentActorKey={actorKey}
        ownActorKeys={ownActorKeys}
        locale={locale}
        loading={isLoading}
        error={error}
        emptyState={<InboxEmptyHint hint={t(isOrderChat ? "thread.orderEmptyHint" : "thread.empty")} />}
        seenMessageId={thread.seenMessageId}
        messageListLabels={labels}
        onParticipantAvatarClick={props.onParticipantAvatarClick}
        canOpenParticipantProfile={props.canOpenParticipantProfile}
        getOrderContextHref={({ orderId }) => hrefOf(orderId)}
        onResolveAttachmentUrl={resolveAttachment}
        onDeleteMessage={setToDelete}
        value={text}
        onChange={setText}
        onSend={send}
        onQueueFiles={files.queueFiles}
        onRemoveAttachment={files.remove}
        onRetryAttachment={files.retryItem}
        attachments={files.queue}
        sending={files.uploading}
        sendError={sendError}
        composerLabels={{
          placeholder: t(isDeskChat ? "thread.replyAsDispatch" : "thread.sendPlaceholder"),
          send: t("thread.send"),
        }}
        attachmentsEnabled={policy.enabled}
        renderAttachControl={() => (
          <InboxAttachMenu
            ref={attachMenu}
            allowedMimeTypes={policy.allowedMimeTypes}
            disabled={files.uploading}
            onQueueFiles={files.queueFiles}
          />
        )}
        textareaRef={field}
        writingAids={
          <SavedRepliesButton
            organizationId={organizationId}
            disabled={files.uploading}
            field={field}
            onChange={setText}
          />
        }
        attachShortcut={() => attachMenu.current?.open()}
      />
      <ConfirmDialog
        open={toDelete !== undefined}
        title={t("thread.deleteMessageTitle")}
        description={t("thread.deleteMessageDescription")}
        confirmLabel={t("thread.deleteMessageConfirm")}
        cancelLabel={t("thread.deleteCancel")}
        isDestructive
        isPending={deletion.isPending}
        onConfirm={() => toDelete && deletion.mutate(toDelete.id)}
        onClose={() => setToDelete(undefined)}
      />
    </>
  );
}
