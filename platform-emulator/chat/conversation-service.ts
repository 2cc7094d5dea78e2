import { randomUUID } from "node:crypto";
import { clone, create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import { SUPPORT_ORGANIZATION_ID } from "#sdk/addresses";
import { CHAT_CONVERSATION_MEMBERSHIP_CHANGED } from "#sdk/gateway";
import type { ConversationService } from "#sdk/gen/communications/v1/chat_services_pb";
import {
  type Conversation,
  ConversationKind,
  ConversationSchema,
  ConversationScope,
  ConversationStatus,
} from "#sdk/gen/communications/v1/conversations_pb";
import { MembershipStatus, type ParticipantInput, ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";
import { ConversationPolicySchema } from "#sdk/gen/communications/v1/policies_pb";
import { ChatConversationMembershipChangedSchema } from "#sdk/gen/events/communications/v1/chat_events_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { carrierIds } from "../orders/order-access";
import { findOrder } from "../orders/order-changes";
import { orderersOf } from "../orders/orderers";
import { hasPermission } from "../rpc/caller-context";
import { tokenPage } from "../rpc/pages";
import { forbidden, invalid, notFound } from "../rpc/refusal";
import { publishToConversation, publishToInboxes } from "./chat-events";
import {
  actingParticipant,
  actorKeysOf,
  chatCallerIn,
  dispatchKey,
  findConversation,
  newParticipant,
  ownParticipants,
  userKey,
} from "./chat-people";
import { CHAT_POLICY } from "./chat-policy";
import { endConversation } from "./end-conversation";

type View = { includeParticipants?: boolean; includePolicy?: boolean; actorKey?: string };

/** Chats of orders and teams. Everybody sees those in which he takes part. */
export function conversationMethods(backend: Backend): Partial<ServiceImpl<typeof ConversationService>> {
  const { store, clock, accounts } = backend;
  const now = () => timestampFromDate(clock.now());
  const hiddenKey = (id: string, actorKey: string) => `chat-hidden/${id}/${actorKey}`;

  /** A hidden chat comes back with its next message. */
  const isHidden = ({ id, lastMessageSequence }: Conversation, actorKey: string) =>
    BigInt(String(store.values.get(hiddenKey(id, actorKey)) ?? -1)) >= lastMessageSequence;

  function describe(conversation: Conversation, { includeParticipants, includePolicy, actorKey = "" }: View) {
    const view = clone(ConversationSchema, conversation);
    if (!includeParticipants) view.participants = [];
    view.hidden = isHidden(conversation, actorKey);
    if (includePolicy) view.policy = create(ConversationPolicySchema, CHAT_POLICY);
    return view;
  }

  type NewConversation = MessageInitShape<typeof ConversationSchema> & { id: string; organizationId: string };

  function begin(fields: NewConversation): Conversation {
    const conversation = create(ConversationSchema, {
      state: ConversationStatus.ACTIVE,
      createdAt: now(),
      updatedAt: now(),
      ...fields,
    });
    store.conversations.put(conversation.id, conversation, conversation.organizationId);
    publishToInboxes(backend, conversation);
    return conversation;
  }

  /** Colleagues only: whoever is no member of the organization cannot be written to. */
  function colleagues(id: string, caller: Caller, people: readonly ParticipantInput[]) {
    const others = people.filter(({ actorKey }) => actorKey !== userKey(caller.userId));
    const me = { actorKey: userKey(caller.userId) };
    return [me, ...others].map((person) => {
      const participant = newParticipant(backend, id, caller.organizationId, person);
      const isMember = accounts.member.some(
        ({ userId, organizationId }) =>
          userId === participant.identityId && organizationId === participant.organizationId,
      );
      if (!isMember) throw invalid("a participant is no member of the organization");
      return participant;
    });
  }

  function orderPeople(id: string, order: Order, caller: Caller) {
    const person = (organizationId: string, actorKey: string, role: ParticipantRole, displayName = "") =>
      newParticipant(backend, id, organizationId, { actorKey, role, displayName });
    const fleets = [order.organizationId, ...carrierIds(order)].filter((organizationId) =>
      accounts.organization.some((row) => row.id === organizationId && row.type === "fleet"),
    );
    const { driverUserId = "", organizationId: driversFleet = "" } = order.assignment ?? {};
    const people = [...new Set(fleets)].map((fleetId) => {
      const name = String(accounts.organization.find((row) => row.id === fleetId)?.name ?? "");
      return person(fleetId, dispatchKey(fleetId), ParticipantRole.DISPATCHER, name);
    });
    if (driverUserId) people.push(person(driversFleet, userKey(driverUserId), ParticipantRole.DRIVER));
    if (!fleets.includes(order.organizationId)) {
      const customers = orderersOf(backend, order);
      people.push(...customers.map((id) => person(order.organizationId, userKey(id), ParticipantRole.CUSTOMER)));
    }
    const isIn = people.some(({ actorKey }) => actorKeysOf(caller).includes(actorKey));
    if (!isIn) people.push(person(caller.organizationId, userKey(caller.userId), ParticipantRole.CUSTOMER));
    return people;
  }

  const time = ({ lastMessageAt, createdAt }: Conversation) => {
    const at = lastMessageAt ?? createdAt;
    return at ? timestampMs(at) : 0;
  };

  /** What customers ask an organization; everybody at its dispatch desk may help. */
  function supportConversations(caller: Caller): Conversation[] {
    if (!hasPermission(caller, "fleetControl")) throw forbidden();
    return store.conversations.list(caller.organizationId).filter(({ kind }) => kind === ConversationKind.SUPPORT);
  }

  return {
    listConversations: (request, context) => {
      const caller = chatCallerIn(context, request.organizationId);
      const { actorKey, stateFilter, kindFilter, scopeFilter } = request;
      if (actorKey && !actorKeysOf(caller).includes(actorKey)) throw forbidden("that is somebody else's inbox");
      const listed = store.conversations
        .list()
        .filter(
          (conversation) =>
            ownParticipants(conversation, caller).some((own) => !actorKey || own.actorKey === actorKey) &&
            !isHidden(conversation, actorKey) &&
            (!stateFilter || conversation.state === stateFilter) &&
            (!kindFilter || conversation.kind === kindFilter) &&
            (!scopeFilter || conversation.scope === scopeFilter) &&
            (request.organizationId !== SUPPORT_ORGANIZATION_ID ||
              conversation.organizationId === SUPPORT_ORGANIZATION_ID),
        )
        .sort((one, other) => time(other) - time(one));
      const { page, nextPageToken } = tokenPage(listed, { pageSize: request.pageSize, pageToken: request.cursor });
      return { conversations: page.map((entry) => describe(entry, request)), nextCursor: nextPageToken };
    },

    listSupportConversations: ({ organizationId, stateFilter, pageSize, cursor, includeParticipants }, context) => {
      const caller = chatCallerIn(context, organizationId);
      const listed = supportConversations(caller)
        .filter(({ state }) => !stateFilter || state === stateFilter)
        .filter((entry) => !ownParticipants(entry, caller).some(({ actorKey }) => isHidden(entry, actorKey)))
        .sort((one, other) => time(other) - time(one));
      const { page, nextPageToken } = tokenPage(listed, { pageSize, pageToken: cursor });
      return {
        conversations: page.map((entry) => describe(entry, { includeParticipants })),
        nextCursor: nextPageToken,
      };
    },

    joinSupportConversation: ({ organizationId, conversationId }, context) => {
      const caller = chatCallerIn(context, organizationId);
      const conversation = supportConversations(caller).find(({ id }) => id === conversationId);
      if (!conversation) throw notFound("conversation");
      if (ownParticipants(conversation, caller).length === 0) {
        const actorKey = userKey(caller.userId);
        const others = conversation.participants.filter((participant) => participant.actorKey !== actorKey);
        conversation.participants = [...others, newParticipant(backend, conversationId, organizationId, { actorKey })];
        publishToInboxes(backend, conversation);
      }
      return { conversation: describe(conversation, { includeParticipants: true }) };
    },

    getConversation: (request, context) => {
      const caller = chatCallerIn(context, request.organizationId);
      return { conversation: describe(findConversation(backend, caller, request.conversationId), request) };
    },

    ensureOrderConversation: ({ organizationId, orderId }, context) => {
      const caller = chatCallerIn(context, organizationId);
      const order = findOrder(backend, caller, orderId);
      const known = store.conversations
        .list()
        .find(
          (entry) =>
            entry.scope === ConversationScope.ORDER &&
            entry.orderId === orderId &&
            entry.participants.some((participant) => participant.organizationId === caller.organizationId),
        );
      if (known) {
        // A colleague reads what has been written before him.
        if (ownParticipants(known, caller).length === 0) {
          const me = { actorKey: userKey(caller.userId), role: ParticipantRole.CUSTOMER };
          known.participants = [...known.participants, newParticipant(backend, known.id, caller.organizationId, me)];
          publishToInboxes(backend, known);
        }
        return { conversation: describe(known, { includeParticipants: true }), created: false };
      }
      const id = `chat-${randomUUID()}`;
      const conversation = begin({
        id,
        organizationId: order.organizationId,
        kind: ConversationKind.ORDER,
        scope: ConversationScope.ORDER,
        orderId,
        subject: order.internalReference,
        participants: orderPeople(id, order, caller),
      });
      return { conversation, created: true };
    },

    ensureOrgDirectConversation: (request, context) => {
      const caller = chatCallerIn(context, request.organizationId);
      const pair = [request.participantAActorKey, request.participantBActorKey].sort();
      if (!pair.includes(userKey(caller.userId)) || pair[0] === pair[1])
        throw invalid("a direct chat is between two people");
      const id = `direct-${caller.organizationId}-${pair.join("-")}`.replaceAll(":", "_");
      const known = store.conversations.get(id);
      if (known) return { conversation: describe(known, { includeParticipants: true }), created: false };
      const [other = ""] = pair.filter((key) => key !== userKey(caller.userId));
      const given = request.participants.filter(({ actorKey }) => actorKey === other);
      const people = given.length > 0 ? given : [{ actorKey: other } as ParticipantInput];
      const conversation = begin({
        id,
        organizationId: caller.organizationId,
        kind: ConversationKind.DIRECT,
        scope: ConversationScope.ORG_DM,
        participants: colleagues(id, caller, people),
      });
      return { conversation, created: true };
    },

    createOrgGroupConversation: ({ organizationId, subject, participants }, context) => {
      const caller = chatCallerIn(context, organizationId);
      if (!subject.trim()) throw invalid("a group chat needs a subject");
      const id = `group-${randomUUID()}`;
      const conversation = begin({
        id,
        organizationId: caller.organizationId,
        kind: ConversationKind.DIRECT,
        scope: ConversationScope.ORG_GROUP,
        subject: subject.trim(),
        participants: colleagues(id, caller, participants),
      });
      return { conversation };
    },

    createInterorgGroupConversation: ({ organizationId, subject, organizationIds, participants }, context) => {
      const caller = chatCallerIn(context, organizationId);
      const others = organizationIds.filter((id) => id !== caller.organizationId);
      if (others.length === 0) throw invalid("no other organization is named");
      const id = `partners-${randomUUID()}`;
      const desks = others.map((otherId) => {
        const organization = accounts.organization.find((row) => row.id === otherId);
        if (!organization) throw invalid("an organization is unknown");
        const owner = accounts.member.find(
          (row) => row.organizationId === otherId && String(row.role).includes("owner"),
        );
        const isFleet = organization.type === "fleet";
        return newParticipant(backend, id, otherId, {
          actorKey: isFleet ? dispatchKey(otherId) : userKey(String(owner?.userId)),
          displayName: String(organization.name),
        });
      });
      const conversation = begin({
        id,
        organizationId: caller.organizationId,
        kind: ConversationKind.DIRECT,
        scope: ConversationScope.INTERORG_GROUP,
        subject: subject.trim(),
        participants: [...colleagues(id, caller, participants), ...desks],
      });
      return { conversation };
    },

    addParticipants: ({ organizationId, conversationId, requestedByActorKey, participants }, context) => {
      const caller = chatCallerIn(context, organizationId);
      const conversation = findConversation(backend, caller, conversationId);
      actingParticipant(conversation, caller, requestedByActorKey);
      for (const added of colleagues(conversationId, caller, participants)) {
        const known = conversation.participants.find(({ actorKey }) => actorKey === added.actorKey);
        if (known) known.status = MembershipStatus.ACTIVE;
        else conversation.participants.push(added);
        publishToConversation(backend, conversation, "event", CHAT_CONVERSATION_MEMBERSHIP_CHANGED, [
          ChatConversationMembershipChangedSchema,
          { organizationId, conversationId, participant: known ?? added, occurredAt: now() },
        ]);
      }
      publishToInboxes(backend, conversation);
      return { conversation: describe(conversation, { includeParticipants: true }) };
    },

    removeParticipants: ({ organizationId, conversationId, requestedByActorKey, actorKeys }, context) => {
      const caller = chatCallerIn(context, organizationId);
      const conversation = findConversation(backend, caller, conversationId);
      actingParticipant(conversation, caller, requestedByActorKey);
      for (const participant of conversation.participants) {
        if (!actorKeys.includes(participant.actorKey)) continue;
        participant.status = MembershipStatus.LEFT;
        publishToConversation(backend, conversation, "event", CHAT_CONVERSATION_MEMBERSHIP_CHANGED, [
          ChatConversationMembershipChangedSchema,
          { organizationId, conversationId, participant, occurredAt: now() },
        ]);
      }
      publishToInboxes(backend, conversation);
      return {};
    },

    setConversationHidden: ({ organizationId, conversationId, actorKey, hidden }, context) => {
      const caller = chatCallerIn(context, organizationId);
      const conversation = findConversation(backend, caller, conversationId);
      const { actorKey: ownKey } = actingParticipant(conversation, caller, actorKey);
      if (hidden) store.values.set(hiddenKey(conversationId, ownKey), String(conversation.lastMessageSequence));
      else store.values.delete(hiddenKey(conversationId, ownKey));
      publishToInboxes(backend, conversation);
      return {};
    },

    resolveConversation: ({ organizationId, conversationId, requestedByActorKey }, context) => {
      const caller = chatCallerIn(context, organizationId);
      const conversation = findConversation(backend, caller, conversationId);
      if (!hasPermission(caller, "fleetControl")) throw forbidden();
      const { actorKey } = actingParticipant(conversation, caller, requestedByActorKey);
      endConversation(backend, conversation, actorKey);
      return { conversation: describe(conversation, { includeParticipants: true }) };
    },
  };
}
