/*
 * Holds the texts of the chat list and offers two ways to a full set: English defaults overlaid
 * with what a caller gives, or each text looked up in the reader's language. The keys of the
 * defaults define the type and drive the lookup.
 */
import { useMemo } from "react";
import { useTranslations } from "#ui/environment";

const DEFAULT_LABELS = {
  sending: "Sending...",
  failed: "Failed to send",
  today: "Today",
  yesterday: "Yesterday",
  underReview: "Attachment is still under review.",
  rejected: "Attachment was rejected and is not available.",
  attachmentPhoto: "Photo",
  attachmentVoiceNote: "Voice message",
  loadOlder: "Load older messages",
  loadingOlder: "Loading...",
  emptyThread: "No messages yet",
  aiBadge: "AI",
  channelEmail: "Email",
  channelChat: "In-app chat",
  channelSms: "SMS",
  channelPush: "Push",
  channelWhatsapp: "WhatsApp",
  internalNote: "Internal note",
  orderContext: "Order",
  seen: "Seen",
  conversationResolved: "Support case closed. Reply here if you still need help.",
  conversationReopened: "Support case reopened.",
  conversationClosed: "Support case closed.",
  trackingLinkGuestJoined: "A customer joined from the tracking link and reads along from now on.",
  supportCaseOpened: "Support case opened.",
  originalReport: "Original report",
  translation: "Translation",
  showTrimmedContent: "Show trimmed content",
  hideTrimmedContent: "Hide trimmed content",
  deletedMessage: "Message deleted",
  deleteMessage: "Delete message",
  routeActionBooking: "See price and book",
  routeActionOffer: "Request an offer",
};

type LabelKey = keyof typeof DEFAULT_LABELS;
export type ChatMessageLabels = Record<LabelKey, string>;

/**
 * A key added to the defaults is therefore also asked of the "chatMessages" translations, without
 * a change to the hook.
 */
const LABEL_KEYS = Object.keys(DEFAULT_LABELS) as LabelKey[];

export function withDefaultLabels(labels: Partial<Record<LabelKey, string | undefined>> = {}): ChatMessageLabels {
  // An explicit undefined would overwrite the default when spread: { seen: undefined } must still
  // give "Seen". An empty string is kept, which lets a caller blank a text.
  const given = Object.entries(labels).filter(([, label]) => label !== undefined);
  return { ...DEFAULT_LABELS, ...Object.fromEntries(given) };
}

/** The list's texts in the reader's language. */
export function useChatMessageLabels(): ChatMessageLabels {
  const t = useTranslations("chatMessages");
  return useMemo(() => Object.fromEntries(LABEL_KEYS.map((key) => [key, t(key)])) as ChatMessageLabels, [t]);
}
