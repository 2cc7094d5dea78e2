/*
 * Lets whoever holds a share token read and write in the chat of one order without signing in.
 * Each of the three RPC methods first passes the token through `find`, which checks the order,
 * picks the fleet and returns the stored conversation or creates it, so any of them may be the
 * first call. Reading then takes the messages from the store, while sending hands a new one to
 * `postMessage` in the name of the visitor participant. The conversation's id comes from the
 * order's id, which keeps it at one chat per order.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { MessagingService } from "#sdk/gen/communications/v1/chat_services_pb";
import {
  type Conversation,
  ConversationKind,
  ConversationSchema,
  ConversationScope,
  ConversationStatus,
} from "#sdk/gen/communications/v1/conversations_pb";
import { MessageKind, MessageSchema } from "#sdk/gen/communications/v1/messages_pb";
import { type Participant, ParticipantKind, ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";
import { ChatAudience } from "#sdk/gen/communications/v1/shared_order_chat_pb";
import type { Backend } from "../backend";
import { dispatchKey, isActive, newParticipant } from "../chat/chat-people";
import { postMessage } from "../chat/post-message";
import { carrierIds } from "../orders/order-access";
import { forbidden, invalid, refusal } from "../rpc/refusal";

type Methods = Pick<
  ServiceImpl<typeof MessagingService>,
  "openSharedOrderChat" | "listSharedOrderChatMessages" | "sendSharedOrderChatMessage"
>;

/**
 * Everybody with the link writes under this one key. It is also how the visitor is found again
 * among the stored participants.
 */
const VISITOR_KEY = "visitor:tracking-link";

/**
 * The key is tested before the role because the visitor takes part as CUSTOMER and would otherwise
 * fall through to DISPATCH, as every role but DRIVER does.
 */
const audienceOf = ({ actorKey, role }: Participant): ChatAudience =>
  actorKey === VISITOR_KEY
    ? ChatAudience.VISITOR
    : role === ParticipantRole.DRIVER
      ? ChatAudience.DRIVER
      : ChatAudience.DISPATCH;

/** The chat between a fleet and whoever has an order's tracking link. The link ends with the order's id, which opens it. */
export function sharedOrderChatMethods(backend: Backend): Methods {
  const { store, clock, accounts } = backend;

  // The order is checked on every call, before the known chat is looked up. A chat that was opened
  // earlier can therefore no longer be read or written once its order is cancelled or completed.
  function find(shareToken: string): Conversation {
    const order = store.orders.get(shareToken);
    if (!order) throw refusal(Code.NotFound, "SHARE_LINK_UNKNOWN", "there is no such link");
    if (order.status === OrderStatus.CANCELLED || order.status === OrderStatus.COMPLETED) {
      throw forbidden("the order is done");
    }
    // Carriers are tried before the order's own organization, and the first one whose account row
    // has the type "fleet" wins. With no carriers and an owner that is a fleet, the owner gets the
    // chat; with no fleet at all the call is refused.
    const fleet = [...carrierIds(order), order.organizationId].find((id) =>
      accounts.organization.some((row) => row.id === id && row.type === "fleet"),
    );
    if (!fleet) throw refusal(Code.FailedPrecondition, "NO_CARRIER", "nobody drives the order yet");
    // The id depends on the order alone, so later calls find the same chat. The fleet is settled
    // when the chat is created, and a later change of carrier does not alter a stored
    // conversation.
    const id = `shared-${order.id}`;
    const known = store.conversations.get(id);
    if (known) return known;
    const now = timestampFromDate(clock.now());
    const name = String(accounts.organization.find((row) => row.id === fleet)?.name ?? "");
    const desk = { actorKey: dispatchKey(fleet), role: ParticipantRole.DISPATCHER, displayName: name };
    const visitor = {
      actorKey: VISITOR_KEY,
      role: ParticipantRole.CUSTOMER,
      identityKind: ParticipantKind.EXTERNAL,
      attributes: { "party.kind": "tracking_link_guest" },
    };
    const conversation = create(ConversationSchema, {
      id,
      organizationId: fleet,
      kind: ConversationKind.ORDER,
      scope: ConversationScope.ORDER,
      state: ConversationStatus.ACTIVE,
      orderId: order.id,
      subject: order.internalReference,
      createdAt: now,
      updatedAt: now,
      participants: [newParticipant(backend, id, fleet, desk), newParticipant(backend, id, "", visitor)],
    });
    return store.conversations.put(id, conversation, fleet);
  }

  // The visitor's name is always blanked, while the actor key stays, so that a client can tell its
  // own entry by the key that opening the chat returned.
  const participantsOf = ({ participants }: Conversation) =>
    participants.filter(isActive).map((participant) => ({
      actorKey: participant.actorKey,
      displayName: participant.actorKey === VISITOR_KEY ? "" : participant.displayName,
      role: audienceOf(participant),
    }));

  return {
    openSharedOrderChat: ({ shareToken }) => {
      const conversation = find(shareToken);
      const messages = store.messages.list(conversation.id);
      return { actorKey: VISITOR_KEY, messages, participants: participantsOf(conversation) };
    },

    listSharedOrderChatMessages: ({ shareToken, afterSequence }) => {
      const conversation = find(shareToken);
      // The bound is exclusive: with sequences 1, 2 and 3 and `afterSequence` 2, only message 3
      // comes back.
      const messages = store.messages.list(conversation.id).filter(({ sequence }) => sequence > afterSequence);
      return { messages, participants: participantsOf(conversation) };
    },

    sendSharedOrderChatMessage: ({ shareToken, clientMessageId, text }) => {
      const conversation = find(shareToken);
      if (!text.trim()) throw invalid("a message needs a text");
      // An id that the store already holds answers with the stored message and posts nothing, so a
      // repeated send does not show up twice.
      const known = store.messages.get(clientMessageId);
      if (known) return { message: known };
      const visitor = conversation.participants.find(({ actorKey }) => actorKey === VISITOR_KEY);
      if (!visitor) throw forbidden();
      const { id: participantId, role, actorKey } = visitor;
      const message = create(MessageSchema, {
        id: clientMessageId,
        type: MessageKind.TEXT,
        body: { text: text.trim() },
        actor: { participantId, role, actorKey },
      });
      postMessage(backend, conversation, visitor, message);
      return { message };
    },
  };
}
