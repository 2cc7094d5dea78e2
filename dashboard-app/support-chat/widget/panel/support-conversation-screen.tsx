/*
 * Connects one support conversation to the thread view. The connection hook supplies the chat, and
 * the counterpart it finds is passed up so that the panel's header can show it.
 */
import { useEffect, useEffectEvent } from "react";
import { useDocumentVisibility } from "#app/runtime";
import {
  type SupportChatContact,
  type SupportCounterpart,
  ThreadView,
  UNRESOLVED_SCOPE,
  useSupportChatConnection,
} from "../thread";

export type SupportConversationScreenProps = {
  locale: string;
  conversationId: string;
  aiPendingSeed?: number | undefined;
  open: boolean;
  displayName: string;
  email: string;
  userId: string;
  onGuestContactChange: (contact: SupportChatContact) => void;
  onCounterpartChange: (counterpart: SupportCounterpart | null) => void;
  aiFirstResponder: boolean;
  fallbackAgentName: string;
  fallbackAiName: string;
  fallbackVisitorName: string;
  storageScopeKey?: string;
};

/** One conversation with support in the panel. */
export function SupportConversationScreen(props: SupportConversationScreenProps) {
  const { conversationId, open, storageScopeKey = UNRESOLVED_SCOPE } = props;
  const isPageVisible = useDocumentVisibility();
  // Stays active while mounted, but counts as visible only when the panel is open and the browser
  // page is showing.
  const chat = useSupportChatConnection({ ...props, active: true, visible: open && isPageVisible });
  // Taken apart so the effect compares plain values; a new counterpart object with equal fields is
  // not reported again.
  const { name, avatarUrl, kind } = chat.counterpart;
  const tell = useEffectEvent((counterpart: SupportCounterpart | null) => props.onCounterpartChange(counterpart));
  useEffect(() => tell({ name, avatarUrl, kind }), [name, avatarUrl, kind]);
  // Clears the counterpart on unmount, or the header would greet the next conversation with the
  // previous one's name.
  useEffect(() => () => tell(null), []);
  // Drafts are stored per conversation, contact details per account. Encoding turns an id like
  // "a:b" into "a%3Ab", so it cannot blur the parts of the key.
  return (
    <ThreadView
      locale={props.locale}
      chat={chat}
      email={props.email}
      onGuestContactChange={props.onGuestContactChange}
      persistDraft
      storageScopeKey={`${storageScopeKey}:conversation:${encodeURIComponent(conversationId)}`}
      contactScopeKey={storageScopeKey}
    />
  );
}
