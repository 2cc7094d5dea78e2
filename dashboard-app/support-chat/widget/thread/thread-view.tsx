/*
 * Puts one conversation on the screen: messages, cards below them, and the composer or a note that
 * it is closed. The connection is handed in as chat; this view reads its state and calls its
 * methods, but does not open it. While the first connection is being made there is a spinner, and
 * an error without messages fills the view. The small components at the end each decide for
 * themselves whether to appear, from the state of the chat and from what storage remembers.
 */
import { Fragment, useEffect, useState } from "react";
import { useChange } from "#app/runtime/changes";
import { NO_AI_FEEDBACK, resolveChatAttachmentPolicy } from "#app/support-chat/messages";
import { ChatMessageList, useChatMessageLabels } from "#app/support-chat/messages/components";
import { SUPPORT_ORGANIZATION_ID } from "#sdk/addresses";
import { ConversationStatus } from "#sdk/gen/communications/v1/conversations_pb";
import { useTranslations } from "#ui/environment";
import { Spinner } from "#ui/foundation";
import { useSupportChatContext } from "../session";
import { SupportAiAnswerFeedback } from "./support-ai-answer-feedback";
import { SupportComposer } from "./support-composer";
import { SupportContactCapture } from "./support-contact-capture";
import { SupportConversationFeedbackCard } from "./support-conversation-feedback-card";
import { SupportErrorCard } from "./support-error-card";
import {
  isRatingHandled,
  keepSupportChatContact,
  readSupportChatContact,
  type SupportChatContact,
} from "./support-storage";
import { TypingDots } from "./typing-dots";
import { useSupportAiFeedbackStore } from "./use-support-ai-feedback-store";
import type { SupportChat } from "./use-support-chat-connection";
import { useSupportComposer } from "./use-support-composer";

export type ThreadViewProps = {
  locale: string;
  chat: SupportChat;
  /** The address of the user's account; empty when he has none. */
  email: string;
  /**
   * Called after a contact has been saved and kept, so that the owner of the email can take it
   * over.
   */
  onGuestContactChange: (contact: SupportChatContact) => void;
  persistDraft: boolean;
  storageScopeKey: string;
  /** Where the address of somebody without an account is kept, for all his conversations. */
  contactScopeKey: string;
};

/** One conversation with support, to read and to answer. */
export function ThreadView(props: ThreadViewProps) {
  const { locale, chat, persistDraft, storageScopeKey } = props;
  const { status, conversation, messages, ownActorKey } = chat;
  const t = useTranslations("supportChat");
  const tComposer = useTranslations("inboxScreen.composer");
  const labels = useChatMessageLabels();
  const { config } = useSupportChatContext();
  const conversationId = conversation?.conversationId;
  // Before there is a conversation, the policy for an undefined input stands in, so that the
  // composer has one from the first render.
  const policy = conversation?.policy ?? resolveChatAttachmentPolicy(undefined);
  const composer = useSupportComposer({
    conversationId,
    actorKey: ownActorKey,
    policy,
    draftScope: storageScopeKey,
    persistDraft,
    isReady: status === "ready" && !chat.sending,
    send: chat.sendMessage,
  });
  const [isLoadingOlder, setLoadingOlder] = useState(false);
  // The flag falls in the finally block, so a failed load does not leave the list loading for
  // good.
  const loadOlder = async () => {
    setLoadingOlder(true);
    try {
      await chat.loadOlder();
    } finally {
      setLoadingOlder(false);
    }
  };
  // As long as the assistant has written nothing there is no feedback store, and nothing is loaded
  // for it.
  const hasAiAnswers = messages.some(({ authorKind }) => authorKind === "bot");
  const { snapshot, store } = useSupportAiFeedbackStore(conversationId, hasAiAnswers);
  // System messages are left out here. Only this answer can offer to confirm a solution, and only
  // while it is also the very last message.
  const lastAnswer = messages.findLast(({ authorKind, isSystem }) => authorKind === "bot" && !isSystem);

  // When a conversation is already there, connecting again leaves it on the screen and does not
  // fall back to the spinner.
  if (status === "connecting" && !conversation) {
    return (
      <p role="status" className="flex flex-1 items-center justify-center gap-2 text-sm text-trovela-grey">
        <Spinner className="size-5" />
        {t("connecting")}
      </p>
    );
  }
  // False unless the status is error. For a thread that is unavailable the retry is left out, and
  // the card offers mail alone.
  const problem = status === "error" && (
    <SupportErrorCard
      compact={messages.length > 0}
      title={t("unavailableTitle")}
      message={t("connectErrorBody")}
      retryLabel={t("retry")}
      emailLabel={t("emailSupport")}
      {...(chat.error !== "thread-unavailable" && { onRetry: () => void chat.retry() })}
    />
  );
  // With messages loaded, the same card goes in its compact form above them, so that they can
  // still be read.
  if (problem && messages.length === 0) return problem;

  const state = conversation?.state;
  // A resolved conversation is not closed: its composer stays, while the rating card may appear
  // above it. Without a conversation the state is undefined, which also leaves the composer open.
  const isClosed = state === ConversationStatus.LOCKED || state === ConversationStatus.ARCHIVED;
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      {problem}
      {/* Where the case stands is read anew when its chat is closed or opened again. */}
      {conversation?.caseContext && (
        <Fragment key={state}>{config.renderCaseContext?.(conversation.caseContext)}</Fragment>
      )}
      <ChatMessageList
        messages={messages}
        currentActorKey={ownActorKey}
        locale={locale}
        containerClassName="px-4"
        labels={{ ...labels, today: t("today"), yesterday: t("yesterday"), aiBadge: t("aiBadge") }}
        avatarMode="tail"
        authorPlacement="timestamp"
        botDisplayName={t("fallbackAiName")}
        {...(config.homeIllustrationUrl && { botMascotUrl: config.homeIllustrationUrl })}
        {...(config.brandAvatarUrl && { fallbackAvatarUrl: config.brandAvatarUrl })}
        hasOlder={chat.hasOlder}
        loadingOlder={isLoadingOlder}
        onLoadOlder={loadOlder}
        emptyMessage={t("messagesEmpty")}
        renderMessageFooter={(message) =>
          message.authorKind === "bot" &&
          !message.isAiHandoff &&
          store && (
            <SupportAiAnswerFeedback
              value={snapshot.values[message.id] ?? NO_AI_FEEDBACK}
              offerResolution={message === lastAnswer && messages.at(-1) === message}
              failed={snapshot.failed.has(message.id)}
              onChange={(value) => store.submit(message.id, value)}
            />
          )
        }
        bottomContent={
          <>
            {chat.aiPendingSince !== undefined && (
              <AwaitedAnswer key={chat.aiPendingSince} since={chat.aiPendingSince} />
            )}
            <ContactQuestion {...props} hasAsked={messages.some(({ actorKey }) => actorKey === ownActorKey)} />
            {conversation && <RatingQuestion key={conversationId} conversation={conversation} />}
          </>
        }
      />
      {isClosed ? (
        <p className="border-t px-4 py-4 text-center text-sm text-trovela-grey">{tComposer("closed")}</p>
      ) : (
        <SupportComposer
          composer={composer}
          policy={policy}
          attachmentsEnabled={policy.enabled && config.supportsPresignedFileTransfers?.() !== false}
        />
      )}
    </div>
  );
}

/**
 * Counted from the start of the wait, not from when the dots first appear on the screen.
 */
const MAX_WAIT_MS = 45_000;

/** The assistant answers within seconds. After a while nobody believes in it any more. */
function AwaitedAnswer({ since }: { since: number }) {
  const t = useTranslations("supportChat");
  const tWidget = useTranslations("supportWidget");
  // Since must come from performance.now() as well, or the difference means nothing. The parent
  // uses it as key, so a new wait begins with fresh state even after an earlier one has run out.
  const [isExpected, setExpected] = useState(() => performance.now() - since < MAX_WAIT_MS);
  useEffect(() => {
    // Sets only the time that is left. With since at 10000 and a mount at 30000, 20000 ms have
    // passed and the timer runs for 10000 + 45000 - 30000 = 25000 ms.
    const timer = setTimeout(() => setExpected(false), since + MAX_WAIT_MS - performance.now());
    return () => clearTimeout(timer);
  }, [since]);
  if (!isExpected) return null;
  return (
    <p role="status" className="flex items-center gap-2 py-2 text-trovela-grey text-xs">
      <TypingDots />
      {tWidget("typing", { name: t("fallbackAiName") })}
    </p>
  );
}

/** Whoever has no known address is asked for one, once he has asked something. */
function ContactQuestion({
  email,
  contactScopeKey,
  onGuestContactChange,
  chat,
  hasAsked,
}: ThreadViewProps & { hasAsked: boolean }) {
  const { clients, config } = useSupportChatContext();
  // Looked up once, when this mounts. A contact saved later does not change it, so the
  // confirmation is not taken away by its own success.
  const [isAsking, setAsking] = useState(() => !email && !readSupportChatContact(contactScopeKey).email);
  const organizationId = SUPPORT_ORGANIZATION_ID;
  const saving = useChange({
    send: (contact: SupportChatContact) =>
      clients.conversation.ensureSupportConversation({
        organizationId,
        source: config.source,
        attributes: { "contact.name": contact.name, "contact.email": contact.email },
      }),
    // Reads the conversation anew and compares both attributes with what was sent. Only if name
    // and address match does it count as found; an older address on the conversation gives
    // undefined.
    async ifUnanswered(contact) {
      const conversationId = chat.conversation?.conversationId ?? "";
      const found = await clients.conversation.getConversation({ organizationId, conversationId });
      const { "contact.name": name, "contact.email": address } = found.conversation?.attributes ?? {};
      return name === contact.name && address === contact.email ? found : undefined;
    },
    // Kept under the scope of the contact, so other conversations that use the same scope do not
    // ask again.
    onSuccess: (_answer, contact) => {
      keepSupportChatContact(contact, contactScopeKey);
      onGuestContactChange(contact);
    },
  });
  // What he has just told stays confirmed until he closes it.
  const isKnown = Boolean(email) && email !== saving.variables?.email;
  // The question waits for a first message of the user and for a ready connection; before that it
  // would stand in an empty chat.
  if (!isAsking || !hasAsked || isKnown || chat.status !== "ready") return null;
  return <SupportContactCapture saving={saving} onDismiss={() => setAsking(false)} />;
}

function RatingQuestion({ conversation }: { conversation: NonNullable<SupportChat["conversation"]> }) {
  const { conversationId, feedbackSubmitted, state } = conversation;
  // Read once. If feedbackSubmitted turns true while the card is open, the card stays and can show
  // its thanks. The parent uses the conversation id as key, so another conversation is looked up
  // anew.
  const [isClosed, setClosed] = useState(() => feedbackSubmitted || isRatingHandled(conversationId));
  // State is checked at each render, so the card comes up as soon as an open conversation is
  // resolved, and goes if it is opened again.
  if (isClosed || state !== ConversationStatus.RESOLVED) return null;
  return <SupportConversationFeedbackCard conversationId={conversationId} onClose={() => setClosed(true)} />;
}
