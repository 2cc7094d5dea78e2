/*
 * Decides whether one caller may listen to one topic. A token for an order topic settles the
 * matter alone; otherwise the topic must be among those built from the caller's organization, user
 * and permissions, or belong to a conversation in which the caller takes part. Nothing is
 * remembered between calls, so each answer follows the store and the clock of that moment.
 */
import { SUPPORT_ORGANIZATION_ID } from "#sdk/addresses";
import {
  buildChatInboxTopic,
  buildDispatchQueueTopic,
  buildDriverOnboardingTopic,
  buildDriverStatesTopic,
  buildFleetInternalOrdersTopic,
  buildFleetInvoiceSettingsTopic,
  buildFleetInvoicesTopic,
  buildFleetJoinTopic,
  buildFleetToursDispatcherTopic,
  buildFleetToursDriverTopic,
  buildMissionsTopic,
  GATEWAY_ERROR_CODES,
  type GatewayErrorCode,
  isGatewayTopic,
  parseOrderTopic,
} from "#sdk/gateway";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { ownParticipants } from "../chat/chat-people";
import { hasPermission } from "../rpc/caller-context";

/**
 * Neither id can hold a dot. `chat.acme.conversation.42.state` gives `acme` and `42`.
 */
const CONVERSATION_TOPIC = /^chat\.([^.]+)\.conversation\.([^.]+)\.(?:message|state|event)$/;

/** Tells why a client may not hear a topic; nothing when it may. */
export function refuseTopic(
  backend: Backend,
  caller: Caller,
  topic: unknown,
  token?: string,
): GatewayErrorCode | undefined {
  if (!isGatewayTopic(topic)) return GATEWAY_ERROR_CODES.invalidTopic;
  const order = parseOrderTopic(topic);
  // A token that fails isn't tried against the caller's own topics. Without a token, an order
  // topic goes on to the checks below like any other.
  if (order && token) {
    // Carriers follow an order under its customer's name too: that is the one which the order tells them.
    const names = [caller.organizationId, backend.store.orders.get(order.orderId)?.organizationId];
    const isValid = names.includes(order.organizationId) && opensOrder(backend, token, order.orderId);
    return isValid ? undefined : GATEWAY_ERROR_CODES.invalidToken;
  }
  return topicsOf(caller).includes(topic) || isOwnConversation(backend, caller, topic)
    ? undefined
    : GATEWAY_ERROR_CODES.forbidden;
}

/**
 * Builds whole names to compare with instead of taking the asked one apart. A caller with
 * `fleetBilling` alone has six: the four for everybody and two for billing.
 */
function topicsOf(caller: Caller): string[] {
  const { organizationId, userId } = caller;
  return [
    buildChatInboxTopic(organizationId, userId),
    buildDriverOnboardingTopic(userId),
    buildFleetToursDriverTopic(organizationId, userId),
    buildMissionsTopic(organizationId),
    ...(hasPermission(caller, "fleetControl") ? controlTopics(organizationId) : []),
    ...(hasPermission(caller, "fleetBilling") ? billingTopics(organizationId) : []),
  ];
}

const controlTopics = (organizationId: string) => [
  buildDispatchQueueTopic(organizationId),
  buildDriverStatesTopic(organizationId),
  buildFleetInternalOrdersTopic(organizationId),
  buildFleetJoinTopic(organizationId),
  buildFleetToursDispatcherTopic(organizationId),
];

const billingTopics = (organizationId: string) => [
  buildFleetInvoicesTopic(organizationId),
  buildFleetInvoiceSettingsTopic(organizationId),
];

/** Whether the order service has issued this token for the order, and not too long ago. */
function opensOrder({ store, clock }: Backend, token: string, orderId: string): boolean {
  const issued = store.values.get(`order-stream/${token}`) as { orderId: string; expiresAt: string } | undefined;
  // An unknown token fails at the first comparison, before its date is read. At the very moment of
  // `expiresAt` a token no longer counts.
  return issued?.orderId === orderId && new Date(issued.expiresAt) > clock.now();
}

function isOwnConversation({ store }: Backend, caller: Caller, topic: string): boolean {
  const [, organizationId, id = ""] = CONVERSATION_TOPIC.exec(topic) ?? [];
  const conversation = store.conversations.get(id);
  // Under the support organization's id the topic doesn't name the caller's own organization, so
  // there it is taking part in the conversation that decides.
  return (
    (organizationId === caller.organizationId || organizationId === SUPPORT_ORGANIZATION_ID) &&
    conversation !== undefined &&
    ownParticipants(conversation, caller).length > 0
  );
}
