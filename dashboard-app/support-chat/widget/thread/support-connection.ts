/*
 * Holds the state of one support conversation and tells listeners when it changes. A start checks
 * the session, reads or creates the conversation, and loads the newest page while events are
 * watched already. Pages, events and the answer to a send run through absorb, which merges the
 * messages and moves the cursor on. Reads belong to the abort signal of their start, so what
 * arrives after a stop is dropped. A message being sent is shown at once, and later replaced by
 * the stored one or taken back.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { type GatewayOptions, registerResync } from "#app/runtime";
import { sendChange } from "#app/runtime/queries";
import { participantNames } from "#app/support-chat/client";
import { watchChatConversation } from "#app/support-chat/live";
import {
  type ChatAttachmentPolicy,
  type ChatTimelineMessage,
  clientKeyAttributes,
  createSecureRandomId,
  hasArrived,
  highestSequence,
  mergeChatMessages,
  normalizeChatMessage,
  resolveChatAttachmentPolicy,
  unsentMessage,
} from "#app/support-chat/messages";
import { SUPPORT_ORGANIZATION_ID } from "#sdk/addresses";
import { buildChatTopic } from "#sdk/gateway";
import type { Conversation, ConversationStatus } from "#sdk/gen/communications/v1/conversations_pb";
import { type Message, type MessageAttachment, MessageKind } from "#sdk/gen/communications/v1/messages_pb";
import { type Participant, ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";
import { fetchSupportMessagePage, type SupportClients, type SupportSession } from "../session";
import { supportActorKey } from "./support-people";

/**
 * A page of this size counts as full, so more is assumed to follow. With exactly 50 messages
 * hasOlder begins as true, and loadOlder then turns it off without a request.
 */
const PAGE_SIZE = 50;

export type SupportConnectionStatus = "connecting" | "ready" | "error";
export type SupportConnectionError = "support-token-unavailable" | "thread-unavailable" | "connection";

export type SupportConversation = {
  conversationId: string;
  caseContext: { orderId: string; issueId: string } | undefined;
  state: ConversationStatus;
  policy: ChatAttachmentPolicy;
  feedbackSubmitted: boolean;
  widgetIntent: string;
  participants: Participant[];
  assignedToActorKey: string;
};

export type SupportConnectionState = {
  status: SupportConnectionStatus;
  error: SupportConnectionError | undefined;
  conversation: SupportConversation | undefined;
  /**
   * Empty until the conversation has been read; requests for messages are made after that.
   */
  ownActorKey: string;
  messages: readonly ChatTimelineMessage[];
  hasOlder: boolean;
  sending: boolean;
  /** Since when the assistant is expected to answer. */
  aiPendingSince: number | undefined;
};

export type OutgoingSupportMessage = {
  text: string;
  attachments?: readonly MessageAttachment[];
  attributes?: Record<string, string>;
  /** Names the message. The same name again is the same message, should it have arrived after all. */
  localId?: string;
};

export type SupportConnectionOptions = {
  clients: SupportClients;
  session: Pick<SupportSession, "ensureSupportChatSession" | "getDataToken">;
  /**
   * Called when watching begins. If it throws, the error is reported and the chat goes on without
   * live events.
   */
  getGatewayOptions: () => GatewayOptions;
  reportRealtimeError?: ((error: unknown) => void) | undefined;
  /** Without one, the user's open question is continued, or a new one begins. */
  conversationId?: string | undefined;
  source: string;
  userId: string;
  displayName: string;
  visitorName: string;
  aiFirstResponder: boolean;
  /**
   * On the clock of performance.now(), as sendMessage writes it, and not a date.
   */
  aiPendingSince?: number | undefined;
};

/** The part of a conversation's record that the widget shows. */
export function toSupportConversation(conversation: Conversation): SupportConversation {
  const { id, attributes, orderId, state, participants, assignedToActorKey } = conversation;
  // The order named by the case goes before the record's own. With the issue "i1", a blank
  // "case.order_id" and the orderId "o1", the context is { orderId: "o1", issueId: "i1" }; without
  // an issue there is none.
  const issueId = attributes["case.issue_id"]?.trim() ?? "";
  const caseOrderId = attributes["case.order_id"]?.trim() || orderId;
  return {
    conversationId: id,
    caseContext: issueId && caseOrderId ? { orderId: caseOrderId, issueId } : undefined,
    state,
    policy: resolveChatAttachmentPolicy(conversation.policy),
    feedbackSubmitted: Boolean(attributes["feedback.rating"]),
    widgetIntent: attributes["widget.intent"]?.trim() ?? "",
    participants,
    assignedToActorKey,
  };
}

/** One conversation with support: its messages as they come, and the way to write. Ended with `stop`. */
export function createSupportConnection(options: SupportConnectionOptions) {
  const { clients, session, userId } = options;
  const organizationId = SUPPORT_ORGANIZATION_ID;
  let state: SupportConnectionState = {
    status: "connecting",
    error: undefined,
    conversation: undefined,
    ownActorKey: "",
    messages: [],
    hasOlder: false,
    sending: false,
    aiPendingSince: options.aiPendingSince,
  };
  let names: ReadonlyMap<string, string> = new Map();
  // The highest sequence absorbed since the last start, from which catchUp reads on. At 0n nothing
  // has been read, and acknowledge sends nothing.
  let cursor = 0n;
  // The lower end of what has been loaded: set from the first page, then moved down by loadOlder.
  let oldest = 0n;
  /** Each start ends the one before: what that still brings is nobody's. */
  let controller = new AbortController();
  // Does nothing until a watch exists, so stop can be called before the first start.
  let stopWatching = () => {};
  const listeners = new Set<() => void>();

  function change(fields: Partial<SupportConnectionState>): void {
    // A new object for a change and the same one in between, so a reader that compares snapshots
    // by identity sees exactly the changes.
    state = { ...state, ...fields };
    for (const listener of listeners) listener();
  }

  function absorb(messages: readonly Message[]): void {
    // Kept from before the cursor moves, to tell new messages from old ones. With known at 7n, an
    // assistant's message 8 ends the wait for an answer, while message 5 from an older page does
    // not.
    const known = cursor;
    // Counts messages that have nothing to show as well. Otherwise a full page of them would leave
    // the cursor in place, and catchUp would read the same page again without end.
    cursor = highestSequence(cursor, ...messages.map(({ sequence }) => sequence));
    const shown = messages.flatMap((message) => normalizeChatMessage(message, names) ?? []);
    if (shown.length === 0) return;
    const hasAnswer = shown.some(
      ({ sequence, actorKey, isSystem }) => sequence > known && !isSystem && actorKey !== state.ownActorKey,
    );
    // What is still being sent may be among them.
    const others = state.messages.filter(({ localId }) => localId === undefined || !hasArrived(shown, localId));
    change({
      messages: mergeChatMessages(others, shown),
      ...(hasAnswer && { aiPendingSince: undefined }),
    });
  }

  function keepConversation(conversation: Conversation): void {
    // Names and ownActorKey must be there before messages are absorbed: the one goes into
    // normalizing them, the other tells the user's own from an answer.
    names = participantNames(conversation);
    change({ conversation: toSupportConversation(conversation), ownActorKey: supportActorKey(conversation, userId) });
  }

  const read = async (conversationId: string, signal: AbortSignal) => {
    const request = { organizationId, conversationId, includeParticipants: true, includePolicy: true };
    return (await clients.conversation.getConversation(request, { signal })).conversation;
  };

  const readNewest = (conversationId: string, signal: AbortSignal) =>
    fetchSupportMessagePage(clients.messaging, {
      organizationId,
      conversationId,
      pageSize: PAGE_SIZE,
      cursorSequence: 0n,
      direction: "newest-first",
      actorKey: state.ownActorKey,
      signal,
    });

  /** Reads on from the last known message. */
  async function catchUp(conversationId: string, signal: AbortSignal): Promise<void> {
    for (let isThereMore = true; isThereMore && !signal.aborted; ) {
      const request = { organizationId, conversationId, actorKey: state.ownActorKey, signal };
      const page = await fetchSupportMessagePage(clients.messaging, {
        ...request,
        pageSize: PAGE_SIZE,
        cursorSequence: cursor,
        direction: "oldest-first",
      });
      // The wait may have outlived this start, and the cursor may now belong to the next one.
      if (signal.aborted) return;
      absorb(page.messages);
      // A short page is the last. 120 missed messages come as 50, 50 and 20, and the loop ends
      // after the third.
      isThereMore = page.wireCount === PAGE_SIZE;
    }
  }

  function watch(conversationId: string, signal: AbortSignal, whenRead: Promise<unknown>): () => void {
    const refreshMessages = async () => {
      // With the cursor still at 0n, catchUp would read the conversation from its very beginning.
      // The promise does not reject, as open has caught its failure.
      await whenRead;
      await catchUp(conversationId, signal);
    };
    const refreshConversation = async () => {
      const conversation = await read(conversationId, signal);
      if (conversation && !signal.aborted) keepConversation(conversation);
      await whenRead;
      // Files that are released and messages that are deleted change what is shown already.
      const { messages } = await readNewest(conversationId, signal);
      if (!signal.aborted) absorb(messages);
    };
    const stopResync = registerResync(buildChatTopic(organizationId, conversationId, "message"), refreshMessages);
    try {
      const stopEvents = watchChatConversation(
        options.getGatewayOptions(),
        organizationId,
        conversationId,
        { refreshMessages, refreshConversation },
        { onAttemptFailed: (error) => options.reportRealtimeError?.(error) },
      );
      return () => {
        stopResync();
        stopEvents();
      };
    } catch (error) {
      // Without live data the chat still works: it is read anew when it is opened.
      options.reportRealtimeError?.(error);
      // The resync is registered by now, so the caller still needs the way to end it.
      return stopResync;
    }
  }

  // Errors thrown here are turned into state by start. The conversation has to be kept before the
  // first page is requested, since that request carries the ownActorKey found in it.
  async function open(signal: AbortSignal): Promise<void> {
    const check = await session.ensureSupportChatSession();
    if (signal.aborted) return;
    if (!check.ok) {
      if (check.reason !== "support-token-unavailable") throw new Error(check.reason);
      // Ends without throwing, because start would report a thrown error as "connection" and lose
      // the reason.
      return change({ status: "error", error: "support-token-unavailable" });
    }
    const conversation = options.conversationId
      ? await read(options.conversationId, signal)
      : (await clients.conversation.ensureSupportConversation({ organizationId, source: options.source }, { signal }))
          .conversation;
    if (signal.aborted) return;
    if (!conversation?.id) throw new Error("missing conversation");
    keepConversation(conversation);
    // Ready before the messages are there: writing needs the conversation alone, and a failed
    // first page is no error of the chat.
    change({ status: "ready" });

    const firstPage = readNewest(conversation.id, signal)
      .then(({ messages, wireCount }) => {
        if (signal.aborted) return;
        absorb(messages);
        // Takes the first entry for the lowest sequence, which is where loadOlder goes on from. An
        // empty page gives 0n, and there is nothing older to load.
        oldest = messages[0]?.sequence ?? 0n;
        change({ hasOlder: wireCount === PAGE_SIZE });
      })
      // The next thing that happens in the conversation brings the messages.
      .catch(() => {});
    // Begins before the page is awaited, so an event in the meantime is not missed; its refresh
    // waits for firstPage and then reads on.
    stopWatching = watch(conversation.id, signal, firstPage);
    await firstPage;
  }

  function stop(): void {
    controller.abort();
    stopWatching();
    stopWatching = () => {};
  }

  return {
    getSnapshot: (): SupportConnectionState => state,

    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },

    async start(): Promise<void> {
      stop();
      controller = new AbortController();
      const { signal } = controller;
      // The messages shown stay in place while the connection starts anew, and the first page is
      // merged into them.
      cursor = 0n;
      change({ status: "connecting", error: undefined });
      try {
        await open(signal);
      } catch (error) {
        // A stop or a newer start ended this one, and its failure must not overwrite the state
        // that followed.
        if (signal.aborted) return;
        // A plain Error, such as the one for a missing conversation, becomes a ConnectError with
        // the code Unknown, and so ends as "connection".
        const isRefused = [Code.PermissionDenied, Code.NotFound].includes(ConnectError.from(error).code);
        const isAskedFor = Boolean(options.conversationId);
        change({
          status: "error",
          error: isRefused && isAskedFor ? "thread-unavailable" : "connection",
          conversation: undefined,
        });
      }
    },

    stop,

    /** Tells support how far the user has read. */
    async acknowledge(): Promise<void> {
      const { conversation, ownActorKey } = state;
      if (!conversation || cursor === 0n) return;
      const { conversationId } = conversation;
      const request = { organizationId, conversationId, actorKey: ownActorKey, lastReadSequence: cursor };
      // The next look at the chat tells it again.
      await clients.messaging.acknowledgeMessages(request).catch(() => {});
    },

    /** Reads the messages before the first one that is shown. They are numbered without gaps. */
    async loadOlder(): Promise<void> {
      const { conversation, ownActorKey } = state;
      if (!conversation || oldest <= 1n) return change({ hasOlder: false });
      const { signal } = controller;
      const before = oldest - 1n;
      // Older messages are read forwards from a computed place. With oldest at 101n, before is
      // 100n and from is 50n, which gives 51 to 100. With oldest at 31n, from is 0n and the page
      // size is 30, so nothing known is read twice.
      const from = before > BigInt(PAGE_SIZE) ? before - BigInt(PAGE_SIZE) : 0n;
      const { messages } = await fetchSupportMessagePage(clients.messaging, {
        organizationId,
        conversationId: conversation.conversationId,
        pageSize: Number(before - from),
        cursorSequence: from,
        direction: "oldest-first",
        actorKey: ownActorKey,
        signal,
      });
      if (signal.aborted) return;
      absorb(messages);
      // Taken from the numbers and not from the answer, so a page with nothing to show still moves
      // the lower end down.
      oldest = from + 1n;
      change({ hasOlder: from > 0n });
    },

    /** Fails when the message could not be sent; it then belongs back into the composer. */
    async sendMessage({ text, attachments = [], attributes = {}, localId }: OutgoingSupportMessage): Promise<void> {
      const content = text.trim();
      const { conversation, ownActorKey, sending } = state;
      // Returns without an error when there is neither text nor a file, before the conversation is
      // known, and while another message is on its way. The caller cannot tell this from a message
      // that was sent.
      if ((!content && attachments.length === 0) || !conversation || sending) return;
      // One id serves as idempotency key, as name of the local copy and as key in the attributes,
      // by which hasArrived finds the message again.
      const id = localId ?? createSecureRandomId();
      const { conversationId } = conversation;
      const displayName = options.displayName;
      const outgoing = unsentMessage(id, content, attachments, {
        author: displayName || options.visitorName,
        authorKind: "visitor",
        actorKey: ownActorKey,
        avatarUrl: "",
      });
      // A function, because messages may come in during the wait and the list has to be read
      // afresh when the copy is taken out.
      const withoutOutgoing = () => state.messages.filter((message) => message.localId !== id);
      change({ sending: true, messages: [...state.messages, outgoing] });
      try {
        // A token that cannot be had does not hold the message back; it goes out without the
        // header.
        const dataToken = await session.getDataToken().catch(() => undefined);
        const request = {
          organizationId,
          conversationId,
          idempotencyKey: id,
          type: attachments.length > 0 ? MessageKind.ATTACHMENT : MessageKind.TEXT,
          body: { text: content, fallbackText: content },
          actor: { role: ParticipantRole.CUSTOMER, displayName, actorKey: ownActorKey },
          attachments: [...attachments],
          attributes: { ...attributes, ...clientKeyAttributes(id) },
        };
        // The second function settles whether a message without an answer has arrived. It reads on
        // and looks for the id: an object means that it is there, even with no record to hand
        // over, and undefined means that it is not.
        const { message } = await sendChange(
          () =>
            clients.messaging.sendMessage(request, dataToken ? { headers: { "x-support-data-token": dataToken } } : {}),
          async () => {
            await catchUp(conversationId, controller.signal);
            return hasArrived(state.messages, id) ? { message: undefined } : undefined;
          },
        );
        change({ messages: withoutOutgoing() });
        // Without a record, catchUp has absorbed the stored message already.
        if (message) absorb([message]);
        // Looked up after the send, since an answer may have come in during the wait. System
        // messages are passed over, as they answer nothing.
        const isAnswered = state.messages.findLast(({ isSystem }) => !isSystem)?.actorKey !== ownActorKey;
        const isHandedOff = state.messages.some(({ isAiHandoff }) => isAiHandoff);
        const isAgentThere = Boolean(state.conversation?.assignedToActorKey);
        // One hand-off among the loaded messages, or an assigned colleague, is enough to stop
        // waiting for the assistant.
        if (options.aiFirstResponder && !isAnswered && !isHandedOff && !isAgentThere) {
          change({ aiPendingSince: performance.now() });
        }
      } catch (error) {
        // The copy goes before the error is passed on, so the text is not shown twice once it is
        // back in the composer.
        change({ messages: withoutOutgoing() });
        throw error;
      } finally {
        // Runs after success and failure alike; while sending stays true, further messages are
        // dropped.
        change({ sending: false });
      }
    },
  };
}
