/*
 * Holds the state of one order chat as a snapshot with listeners, together with the calls that
 * change it. open checks the session, loads the first messages and sets the chat ready; until then
 * poll and send do nothing. Messages from open and poll go through absorb, which moves the cursor,
 * renews the names and merges the list. send shows its own copy at once and replaces it with the
 * server's. Each open and leave raises attempt, so that late answers to open and poll are dropped.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { platformDate } from "#app/runtime";
import {
  type ChatTimelineMessage,
  createSecureRandomId,
  highestSequence,
  mergeChatMessages,
  normalizeChatMessage,
} from "#app/support-chat/messages";
import type { Message } from "#sdk/gen/communications/v1/messages_pb";
import { ChatAudience, type SharedOrderChatParticipant } from "#sdk/gen/communications/v1/shared_order_chat_pb";
import type { SupportClients, SupportSession } from "../session";

const POLL_MS = 4_000;

export type SharedOrderChatStatus = "loading" | "ready" | "unavailable" | "closed" | "error";

export type SharedOrderChatState = {
  status: SharedOrderChatStatus;
  actorKey: string;
  messages: readonly ChatTimelineMessage[];
  sending: boolean;
};

type ConnectionOptions = {
  messaging: Pick<
    SupportClients["messaging"],
    "openSharedOrderChat" | "listSharedOrderChatMessages" | "sendSharedOrderChatMessage"
  >;
  session: Pick<SupportSession, "ensureSupportChatSession">;
  shareToken: string;
  otherVisitorLabel: string;
  youLabel: string;
};

/**
 * An error that did not come from the service, such as a failed session check, has none of these
 * codes and becomes "error". While the chat is ready, poll and send do not store that status.
 */
function statusOf(error: unknown): SharedOrderChatStatus {
  const { code } = ConnectError.from(error);
  if (code === Code.FailedPrecondition || code === Code.NotFound) return "unavailable";
  return code === Code.PermissionDenied ? "closed" : "error";
}

/** The chat about an order for whoever holds its link. It is asked for news while somebody looks. */
export function createSharedOrderConnection(options: ConnectionOptions) {
  const { messaging, session, shareToken } = options;
  let state: SharedOrderChatState = { status: "loading", actorKey: "", messages: [], sending: false };
  let names = new Map<string, string>();
  let cursor = 0n;
  let attempt = 0;
  let isPolling = false;
  const listeners = new Set<() => void>();

  function change(fields: Partial<SharedOrderChatState>): void {
    // The state is replaced and not altered, so a changed snapshot is a new object, and listeners
    // already see it when they are called.
    state = { ...state, ...fields };
    for (const listener of listeners) listener();
  }

  function absorb(messages: readonly Message[], participants: readonly SharedOrderChatParticipant[]): void {
    // The cursor takes part in the comparison, so older messages cannot move it back.
    cursor = highestSequence(cursor, ...messages.map(({ sequence }) => sequence));
    // An answer without participants keeps the known names; one with participants replaces them
    // all.
    if (participants.length > 0) {
      names = new Map(
        participants.flatMap(({ actorKey, displayName, role }): [string, string][] => {
          // A visitor without a name gets the general label; others without one are left out of
          // the map.
          const name = displayName.trim() || (role === ChatAudience.VISITOR ? options.otherVisitorLabel : "");
          return actorKey && name ? [[actorKey, name]] : [];
        }),
      );
    }
    const shown = messages.flatMap((message) => normalizeChatMessage(message, names) ?? []);
    if (shown.length > 0) change({ messages: mergeChatMessages(state.messages, shown) });
  }

  // Undefined fields remove the message; otherwise they are laid over it.
  const setMessage = (id: string, fields: Partial<ChatTimelineMessage> | undefined) =>
    change({
      messages: state.messages.flatMap((message) =>
        message.id !== id ? [message] : fields ? [{ ...message, ...fields }] : [],
      ),
    });

  return {
    getSnapshot: (): SharedOrderChatState => state,

    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },

    async open(): Promise<void> {
      attempt += 1;
      const own = attempt;
      change({ status: "loading" });
      try {
        const check = await session.ensureSupportChatSession();
        if (!check.ok) throw new Error(check.reason);
        const { actorKey, messages, participants } = await messaging.openSharedOrderChat({ shareToken });
        if (attempt !== own) return;
        // Nothing is reset until the answer is here, so a reload keeps the old messages in the
        // state while it waits. Failed messages that exist only locally go with them.
        cursor = 0n;
        change({ messages: [], actorKey });
        absorb(messages, participants);
        // Comes last, because poll and send need the cursor, the names and the actorKey in place.
        change({ status: "ready" });
      } catch (error) {
        if (attempt === own) change({ status: statusOf(error) });
      }
    },

    /** What an attempt that is under way still brings is not wanted any more. */
    leave(): void {
      attempt += 1;
    },

    /** Asks for news now and every few seconds. Returns the function that ends it. */
    poll(): () => void {
      const ask = async () => {
        // One question at a time: if an answer takes 9 seconds, the ticks at 4 and 8 pass and the
        // one at 12 asks again.
        if (isPolling || state.status !== "ready") return;
        isPolling = true;
        const own = attempt;
        try {
          const answer = await messaging.listSharedOrderChatMessages({ shareToken, afterSequence: cursor });
          if (attempt === own) absorb(answer.messages, answer.participants);
        } catch (error) {
          const status = statusOf(error);
          // The next question may find the network again.
          if (attempt === own && status !== "error") change({ status });
        } finally {
          isPolling = false;
        }
      };
      ask();
      const timer = setInterval(ask, POLL_MS);
      // Ends only the timer. An answer still on its way is absorbed unless leave or open has
      // raised attempt.
      return () => clearInterval(timer);
    },

    /** Tells whether it was sent. */
    async send(typed: string): Promise<boolean> {
      const text = typed.trim();
      if (!text || state.status !== "ready") return false;
      // The same words again are the same message: the fleet gets it once, even if only the first answer was lost.
      const failed = state.messages.find((message) => message.localStatus === "failed" && message.text === text);
      const id = failed?.id ?? createSecureRandomId();
      const outgoing: ChatTimelineMessage = {
        id,
        localId: id,
        sequence: BigInt(Number.MAX_SAFE_INTEGER),
        version: 0n,
        kind: "text",
        text,
        contentFormat: "",
        attachments: [],
        author: options.youLabel,
        authorKind: "visitor",
        actorKey: state.actorKey,
        avatarUrl: "",
        createdAt: platformDate(),
        isSystem: false,
        localStatus: "sending",
      };
      change({ sending: true, messages: [...state.messages.filter((message) => message !== failed), outgoing] });
      try {
        const { message } = await messaging.sendSharedOrderChatMessage({ shareToken, clientMessageId: id, text });
        // The server's message may carry another id, so the local copy has to go first or both
        // would be listed.
        setMessage(id, undefined);
        const shown = message && normalizeChatMessage(message, names);
        if (shown) change({ messages: mergeChatMessages(state.messages, [shown]) });
        return true;
      } catch (error) {
        // Stays in the list with its id, which is where the next send of the same text finds it.
        setMessage(id, { localStatus: "failed" });
        const status = statusOf(error);
        if (status !== "error") change({ status });
        return false;
      } finally {
        change({ sending: false });
      }
    },
  };
}
