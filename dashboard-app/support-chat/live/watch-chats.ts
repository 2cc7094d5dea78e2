import { type GatewayOptions, type WatchInvalidationsOptions, watchGatewayInvalidations } from "#app/runtime";
import { buildChatInboxTopic, buildChatTopic, buildSupportQueueTopic, type GatewayEvent } from "#sdk/gateway";
import {
  type ParsedChatConversationEvent,
  type ParsedChatMessageEvent,
  parseChatConversationGatewayEvent,
  parseChatGatewayEvent,
} from "./chat-events";

export type ChatWatchHandlers = {
  refreshMessages: () => unknown;
  refreshConversation: () => unknown;
  onMessage?: (event: ParsedChatMessageEvent) => void;
  onConversationEvent?: (event: ParsedChatConversationEvent) => void;
};

/** Follows one conversation: its messages, its state, and who reads or leaves. Returns the function that ends it. */
export function watchChatConversation(
  options: GatewayOptions,
  organizationId: string,
  conversationId: string,
  { refreshMessages, refreshConversation, onMessage, onConversationEvent }: ChatWatchHandlers,
  watchOptions: Omit<WatchInvalidationsOptions, "onEvent"> = {},
): () => void {
  const hearConversation = (event: GatewayEvent) => onConversationEvent?.(parseChatConversationGatewayEvent(event));
  const hearMessage = (event: GatewayEvent) => onMessage?.(parseChatGatewayEvent(event));
  const refreshBoth = async () => {
    await refreshConversation();
    if (refreshMessages !== refreshConversation) await refreshMessages();
  };
  const watches = [
    { kind: "message", refresh: refreshMessages, onEvent: hearMessage },
    { kind: "state", refresh: refreshConversation, onEvent: hearConversation },
    { kind: "event", refresh: refreshBoth, onEvent: hearConversation },
  ] as const;
  const cancels = watches.map(({ kind, refresh, onEvent }) =>
    watchGatewayInvalidations(options, buildChatTopic(organizationId, conversationId, kind), refresh, {
      ...watchOptions,
      onEvent,
    }),
  );
  return () => {
    for (const cancel of cancels) cancel();
  };
}

/** Runs whenever a user's inbox has changed. */
export const subscribeChatInboxInvalidations = (
  options: GatewayOptions,
  { organizationId, userId }: { organizationId: string; userId: string },
  refresh: () => unknown,
  watchOptions: WatchInvalidationsOptions = {},
): (() => void) =>
  watchGatewayInvalidations(options, buildChatInboxTopic(organizationId, userId), refresh, watchOptions);

/** Runs whenever the support's queue has changed. For the desk of the support. @public */
export const subscribeSupportQueueInvalidations = (options: GatewayOptions, refresh: () => unknown): (() => void) =>
  watchGatewayInvalidations(options, buildSupportQueueTopic(), refresh);

/** Hears the messages of a conversation themselves. For views that show nothing else of a conversation. @public */
export const subscribeChatMessages = (
  options: GatewayOptions,
  { organizationId, conversationId }: { organizationId: string; conversationId: string },
  onMessage: (event: ParsedChatMessageEvent) => void,
): (() => void) =>
  watchGatewayInvalidations(options, buildChatTopic(organizationId, conversationId, "message"), () => {}, {
    onEvent: (event) => onMessage(parseChatGatewayEvent(event)),
  });

/** Hears who joins, leaves or reads, and what becomes of attachments. For views that show no messages. @public */
export const subscribeChatConversationEvents = (
  options: GatewayOptions,
  { organizationId, conversationId }: { organizationId: string; conversationId: string },
  onConversationEvent: (event: ParsedChatConversationEvent) => void,
): (() => void) =>
  watchGatewayInvalidations(options, buildChatTopic(organizationId, conversationId, "event"), () => {}, {
    onEvent: (event) => onConversationEvent(parseChatConversationGatewayEvent(event)),
  });
