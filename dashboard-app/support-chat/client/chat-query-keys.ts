/**
 * Builds the cache keys under which chat data is stored, each running from the general to the
 * particular. TanStack Query matches keys by prefix, so invalidating "chat", "conversations"
 * reaches lists and details alike, while "chat" alone reaches everything here. The order of the
 * parts therefore matters.
 */
type Part = string | null | undefined;

/** Every query about chats, so that a change can reload one conversation, a list, or all of them. */
export const chatQueryKeys = {
  all: ["chat"],
  conversations: ["chat", "conversations"],
  conversationsList: (...parts: readonly Part[]) => ["chat", "conversations", "list", ...parts],
  conversation: (organizationId: Part, conversationId: Part) => [
    "chat",
    "conversations",
    "detail",
    organizationId,
    conversationId,
  ],
  messages: ["chat", "messages"],
  // The actor key is part of the key because messages are requested on behalf of one actor.
  messagesList: (organizationId: Part, conversationId: Part, actorKey: Part) => [
    "chat",
    "messages",
    "list",
    organizationId,
    conversationId,
    actorKey,
  ],
  // This sits beside "messages", not below it, so invalidating the messages prefix leaves it
  // untouched.
  threadBootstrap: (organizationId: Part, conversationId: Part, actorKey: Part) => [
    "chat",
    "thread-bootstrap",
    organizationId,
    conversationId,
    actorKey,
  ],
  savedReplies: (organizationId: Part) => ["chat", "saved-replies", organizationId],
  /** Which conversation a target is, and as whom the user takes part. */
  resolution: (...parts: readonly Part[]) => ["chat", "resolution", ...parts],
  supportThread: (id: Part) => ["chat", "support-thread", id],
  supportWidget: (id: Part) => ["chat", "support-widget", id],
  supportConversations: (id: Part) => ["chat", "support-conversations", id],
  supportAICapability: (scopeKey: Part, source: Part) => ["chat", "support-ai-capability", scopeKey, source],
  helpIndex: (locale: string) => ["chat", "help-index", locale],
  helpArticle: (locale: string, slug: string) => ["chat", "help-article", locale, slug],
  newsTeasers: (locale: string) => ["chat", "news-teasers", locale],
} as const;
