/*
 * Builds the conversation and messaging clients on one shared transport and wraps single calls on
 * them: listing conversations, paging messages, rating a case. The transport takes its token from
 * the session it is given, and a call refused as unauthenticated goes out once more with a fresh
 * one. The wrappers take only the client methods they use, so a small object can stand in for a
 * whole client. Failures are not handled here but reach the caller.
 */
import { type Client, Code, ConnectError, createClient, type Interceptor } from "@connectrpc/connect";
import { buildConnectTransport, CLIENT_SURFACES, setBearer, supportShareTokenInterceptor } from "#app/runtime";
import { SUPPORT_ORGANIZATION_ID } from "#sdk/addresses";
import { ConversationService, MessagingService } from "#sdk/gen/communications/v1/chat_services_pb";
import { type Conversation, ConversationKind } from "#sdk/gen/communications/v1/conversations_pb";
import type { Message } from "#sdk/gen/communications/v1/messages_pb";
import type { SupportSession } from "./support-session";

export type SupportClients = {
  conversation: Client<typeof ConversationService>;
  messaging: Client<typeof MessagingService>;
};

type Tokens = Pick<SupportSession, "getAccessToken" | "invalidateTokenCache">;

/** The platform's clock says when a token has ended, and the device's may be slow: what is refused goes out once more with a new one. */
const renewRefusedToken =
  ({ getAccessToken, invalidateTokenCache }: Tokens): Interceptor =>
  (next) =>
  async (request) => {
    try {
      return await next(request);
    } catch (error) {
      // Other failures say nothing about the token, so they go to the caller without a second
      // attempt.
      if (ConnectError.from(error).code !== Code.Unauthenticated) throw error;
      // Has to come before getAccessToken, which would otherwise return the cached token that was
      // just refused. It empties the slot of the data token as well.
      invalidateTokenCache();
      const token = await getAccessToken();
      // Without a new token the caller gets the first refusal, not an error about the renewal.
      if (!token) throw error;
      setBearer(request.header, token);
      // This call stands outside the try, so a second refusal is thrown and the request goes out
      // twice at most.
      return next(request);
    }
  };

export function createSupportClients(apiUrl: string, tokens: Tokens): SupportClients {
  const transport = buildConnectTransport(apiUrl, {
    clientSurface: CLIENT_SURFACES.chatWeb,
    getAccessToken: tokens.getAccessToken,
    requireAccessToken: true,
    interceptors: [renewRefusedToken(tokens), supportShareTokenInterceptor(() => undefined)],
  });
  return {
    conversation: createClient(ConversationService, transport),
    messaging: createClient(MessagingService, transport),
  };
}

type PageRequest = {
  organizationId: string;
  conversationId: string;
  pageSize: number;
  cursorSequence: bigint;
  direction: "oldest-first" | "newest-first";
  actorKey: string;
  signal?: AbortSignal | undefined;
};

/** A page of messages, oldest first whichever end it comes from, and how many the platform has sent. */
export async function fetchSupportMessagePage(
  messaging: Pick<SupportClients["messaging"], "listMessages">,
  { cursorSequence, direction, signal, ...request }: PageRequest,
): Promise<{ messages: Message[]; wireCount: number }> {
  const ascending = direction === "oldest-first";
  const { messages } = await messaging.listMessages(
    { ...request, afterSequence: cursorSequence, includeAttachments: true, ascending },
    signal && { signal },
  );
  // A newest-first answer of 9, 8, 7 is returned as 7, 8, 9 with a wireCount of 3. toReversed
  // makes a copy, so the response keeps its own order.
  return { messages: ascending ? messages : messages.toReversed(), wireCount: messages.length };
}

const PAGE_SIZE = 20;

/** The user's own conversations with support. */
export async function listMySupportConversations(
  conversation: Pick<SupportClients["conversation"], "listConversations">,
  { pageSize = PAGE_SIZE, signal }: { pageSize?: number; signal?: AbortSignal } = {},
): Promise<Conversation[]> {
  const request = {
    organizationId: SUPPORT_ORGANIZATION_ID,
    kindFilter: ConversationKind.SUPPORT,
    includeParticipants: true,
    pageSize,
    cursor: "",
  };
  return (await conversation.listConversations(request, signal && { signal })).conversations;
}

/** Says how the help was, from 1 to 5. */
export async function sendSupportCaseFeedback(
  conversation: Pick<SupportClients["conversation"], "submitSupportConversationFeedback">,
  { conversationId, rating, comment = "" }: { conversationId: string; rating: number; comment?: string },
): Promise<void> {
  const organizationId = SUPPORT_ORGANIZATION_ID;
  await conversation.submitSupportConversationFeedback({ organizationId, conversationId, rating, comment });
}

type FeedbackMethods = Pick<SupportClients["messaging"], "submitSupportAIFeedback" | "listSupportAIFeedback">;

/**
 * Exposes just the two feedback methods. Each is called on messaging itself, so it keeps its
 * receiver, and all arguments are passed on, call options included.
 */
export const supportAIFeedbackClient = (messaging: FeedbackMethods): FeedbackMethods => ({
  submitSupportAIFeedback: (...call) => messaging.submitSupportAIFeedback(...call),
  listSupportAIFeedback: (...call) => messaging.listSupportAIFeedback(...call),
});

export function assertSupportAttachmentsAvailable(host: { supportsPresignedFileTransfers?: () => boolean }): void {
  // Only an explicit false throws. A host without the method gives undefined and passes.
  if (host.supportsPresignedFileTransfers?.() === false) {
    throw new Error("Support chat attachments are unavailable on this host");
  }
}
