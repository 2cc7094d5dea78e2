/*
 * Gathers what the header of an open conversation needs: texts from the summary, one chosen
 * counterpart, and flags for the actions on offer. The viewer's own keys are removed from the
 * participants first, and the viewer's kind then decides which of the others is preferred. Avatar,
 * phone, role label and profile all come from that one person. Without a conversation, an empty
 * one is used, so the result always has the same shape.
 */
import { create } from "@bufbuild/protobuf";
import { type Conversation, ConversationSchema } from "#sdk/gen/communications/v1/conversations_pb";
import { type Participant, ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";
import { participantRoleLabel } from "./author-label";
import {
  conversationCounterparts,
  conversationSort,
  isPlaceholderParticipant,
  isSystemParticipant,
} from "./conversation-people";
import {
  type ConversationViewer,
  type ConversationViewOptions,
  conversationSummary,
  ownKeysOf,
} from "./conversation-summary";

const { CUSTOMER, DRIVER, DISPATCHER } = ParticipantRole;

/** With whom each viewer wants to speak first. */
const PREFERRED_ROLES: Record<ConversationViewer, readonly ParticipantRole[]> = {
  customer: [DRIVER, DISPATCHER, CUSTOMER],
  driver: [CUSTOMER, DISPATCHER, DRIVER],
  dashboard: [CUSTOMER, DRIVER, DISPATCHER],
  default: [CUSTOMER, DRIVER, DISPATCHER],
};

/**
 * Tried in this order; the first value that is not blank counts.
 */
const PHONE_ATTRIBUTES = ["phone", "phone_number", "phoneNumber", "contact_phone"];

type HeaderActions = {
  call?: boolean;
  mute?: boolean;
  openInfo?: boolean;
  openProfile?: (actorKey: string) => boolean;
  viewOrder?: boolean;
};

const phoneOf = (participant: Participant | undefined) =>
  PHONE_ATTRIBUTES.map((name) => participant?.attributes[name]?.trim()).find(Boolean) ?? "";

/** What stands above an open conversation, and what can be done from there. */
export function conversationHeaderModel(
  conversation: Conversation | undefined = create(ConversationSchema),
  options: ConversationViewOptions & { actions?: HeaderActions },
) {
  const { t, viewer = "default", currentActorKey, actions = {} } = options;
  const { title, subtitle, avatarLabel, badge, isGroup, orderLabel } = conversationSummary(conversation, options);
  const isOrder = conversationSort(conversation) === "order";
  const ownKeys = ownKeysOf(options);
  const people = conversationCounterparts(conversation, ownKeys).filter((entry) => !isSystemParticipant(entry));
  // Roles are tried in order of preference, and those that nobody holds contribute nothing. A
  // dashboard viewer facing a driver and a dispatcher gets the driver, whichever is listed first.
  // If no preferred role is present, the first remaining person is taken, such as a support agent.
  const counterpart =
    PREFERRED_ROLES[viewer].flatMap((role) => people.find((participant) => participant.role === role) ?? [])[0] ??
    people[0];
  // Searched among all participants, including those who have left, unlike the counterparts above.
  const own = conversation.participants.find(({ actorKey }) => ownKeys.includes(actorKey.trim()));
  const counterpartyActorKey = counterpart?.actorKey.trim() ?? "";
  const phone = phoneOf(counterpart);
  // Blank outside order chats, which also turns off the action for viewing the order.
  const orderId = isOrder ? conversation.orderId.trim() : "";
  // Each action needs both the caller's consent and its data: a phone number to call, a membership
  // to mute, an id for the info. The profile callback is asked last, so it never receives a blank
  // key or a placeholder's.
  return {
    title,
    subtitle,
    avatarLabel,
    avatarUrl: isGroup ? "" : (counterpart?.avatarUrl.trim() ?? ""),
    badge,
    isGroup,
    orderId,
    orderLabel,
    counterpartyActorKey,
    counterpartyRoleLabel: counterpart
      ? participantRoleLabel(counterpart.role, t, { participant: counterpart, orderConversation: isOrder })
      : "",
    phone,
    isMuted: own?.muted ?? false,
    canCall: Boolean(actions.call) && phone !== "",
    canMute: Boolean(actions.mute) && own !== undefined && currentActorKey.trim() !== "",
    canOpenInfo: Boolean(actions.openInfo) && conversation.id !== "",
    canOpenProfile:
      counterpart !== undefined &&
      counterpartyActorKey !== "" &&
      !isPlaceholderParticipant(counterpart) &&
      Boolean(actions.openProfile?.(counterpartyActorKey)),
    canViewOrder: Boolean(actions.viewOrder) && orderId !== "",
  };
}
