import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { HandlerContext } from "@connectrpc/connect";
import { SUPPORT_ORGANIZATION_ID } from "#sdk/addresses";
import type { Conversation } from "#sdk/gen/communications/v1/conversations_pb";
import {
  MembershipStatus,
  type Participant,
  type ParticipantInput,
  ParticipantKind,
  ParticipantRole,
  ParticipantSchema,
} from "#sdk/gen/communications/v1/participants_pb";
import { type Caller, describeCaller } from "../auth/caller";
import type { Backend } from "../backend";
import { callerIn, hasPermission } from "../rpc/caller-context";
import { forbidden, notFound } from "../rpc/refusal";

export const userKey = (userId: string) => `user:${userId}`;

/** The caller, who speaks in his own organization or with the support team. */
export const chatCallerIn = (context: HandlerContext, organizationId = ""): Caller =>
  callerIn(context, organizationId === SUPPORT_ORGANIZATION_ID ? "" : organizationId);

/** Whoever dispatches for a fleet reads and answers under this name. */
export const dispatchKey = (organizationId: string) => `${organizationId}:dispatch`;

export function actorKeysOf(caller: Caller): string[] {
  const ownKey = userKey(caller.userId);
  return hasPermission(caller, "fleetControl") ? [ownKey, dispatchKey(caller.organizationId)] : [ownKey];
}

export const isActive = ({ status }: Participant) => status === MembershipStatus.ACTIVE;

/** The names under which a caller takes part in a conversation. */
export function ownParticipants(conversation: Conversation, caller: Caller): Participant[] {
  const keys = actorKeysOf(caller);
  return conversation.participants.filter(
    (participant) =>
      isActive(participant) &&
      keys.includes(participant.actorKey) &&
      participant.organizationId === caller.organizationId,
  );
}

export function findConversation({ store }: Backend, caller: Caller, id: string): Conversation {
  const conversation = store.conversations.get(id);
  if (!conversation || ownParticipants(conversation, caller).length === 0) throw notFound("conversation");
  return conversation;
}

/** The participant as whom a caller acts; he may only use names of his own. */
export function actingParticipant(conversation: Conversation, caller: Caller, actorKey: string): Participant {
  const own = ownParticipants(conversation, caller);
  const found = actorKey ? own.find((participant) => participant.actorKey === actorKey) : own[0];
  if (!found) throw forbidden("you do not take part under this name");
  return found;
}

/** The users who read along as one participant: a person, or everybody at a dispatch desk. */
export function usersBehind(backend: Backend, { actorKey, identityId, organizationId }: Participant): string[] {
  const { accounts } = backend;
  if (actorKey !== dispatchKey(organizationId))
    return accounts.user.some(({ id }) => id === identityId) ? [identityId] : [];
  return accounts.member.flatMap((member) => {
    if (member.organizationId !== organizationId) return [];
    const caller = describeCaller(accounts, String(member.userId), organizationId);
    return caller && hasPermission(caller, "fleetControl") ? [caller.userId] : [];
  });
}

type Person = Pick<ParticipantInput, "actorKey"> & Partial<Omit<ParticipantInput, "$typeName" | "$unknown">>;

/** Somebody new in a conversation. What the caller leaves out is filled in from the accounts. */
export function newParticipant(
  { accounts, clock }: Pick<Backend, "accounts" | "clock">,
  conversationId: string,
  organizationId: string,
  { actorKey, identityId = actorKey.split(":").slice(1).join(":"), ...person }: Person,
): Participant {
  const user = accounts.user.find(({ id }) => id === identityId);
  const ownName = person.identityKind === ParticipantKind.EXTERNAL ? "" : String(user?.name ?? identityId);
  return create(ParticipantSchema, {
    ...person,
    id: `${conversationId}/${actorKey}`,
    actorKey,
    identityId,
    organizationId,
    role: person.role || ParticipantRole.DISPATCHER,
    identityKind: person.identityKind || ParticipantKind.USER,
    displayName: person.displayName || ownName,
    status: MembershipStatus.ACTIVE,
    joinedAt: timestampFromDate(clock.now()),
  });
}
