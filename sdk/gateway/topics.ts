/** Names of whole groups of topics, for listeners that reload on a gap in any of them. */
export const GATEWAY_TOPIC_FAMILIES = ["orders", "dispatch", "fleet.tours"] as const;

export type ChatTopicKind = "message" | "state" | "event";

export const buildOrderTopic = (organizationId: string, orderId: string) =>
  `orders.${organizationId}.${orderId}.updated`;

export const buildFleetInternalOrdersTopic = (organizationId: string) =>
  `fleet.internal-orders.${organizationId}.updated`;

/** The invoices that a fleet writes, and how it writes them. */
export const buildFleetInvoicesTopic = (organizationId: string) => `fleet.invoices.${organizationId}.updated`;
export const buildFleetInvoiceSettingsTopic = (organizationId: string) =>
  `fleet.invoice-settings.${organizationId}.updated`;

export const buildFleetToursDriverTopic = (organizationId: string, driverId: string) =>
  `fleet.tours.${organizationId}.driver.${driverId}`;

export const buildFleetToursDispatcherTopic = (organizationId: string) => `fleet.tours.${organizationId}.dispatcher`;

export const buildDispatchQueueTopic = (organizationId: string) => `dispatch.${organizationId}.queue`;

/** Where drivers are and what they do. Pages learn this topic from the dispatch service's snapshot. */
export const buildDriverStatesTopic = (organizationId: string) => `dispatch.${organizationId}.driver-states`;

export const buildChatInboxTopic = (organizationId: string, userId: string) => `chat.${organizationId}.inbox.${userId}`;

export const buildChatConversationTopicPrefix = (organizationId: string, conversationId: string) =>
  `chat.${organizationId}.conversation.${conversationId}`;

export const buildChatTopic = (organizationId: string, conversationId: string, kind: ChatTopicKind) =>
  `${buildChatConversationTopicPrefix(organizationId, conversationId)}.${kind}`;

export const buildChatMessageTopic = (organizationId: string, conversationId: string) =>
  buildChatTopic(organizationId, conversationId, "message");

export const buildDriverOnboardingTopic = (userId: string) => `onboarding.driver.${userId}`;

export const buildFleetJoinTopic = (organizationId: string) => `fleet.join.${organizationId}`;

/** Says that an organization has come further in a mission, or that there is a new one. */
export const buildMissionsTopic = (organizationId: string) => `missions.${organizationId}.updated`;

export const buildSupportQueueTopic = () => "support.queue";

const TOPIC = /^[A-Za-z0-9_-]+(?:\.[A-Za-z0-9_-]+)+$/;
const ORDER_TOPIC = /^orders\.([^.]+)\.([^.]+)\.updated$/;
const MAX_TOPIC_LENGTH = 512;

/** Two or more names joined by dots. */
export const isGatewayTopic = (value: unknown): value is string =>
  typeof value === "string" && value.length <= MAX_TOPIC_LENGTH && TOPIC.test(value);

/** Whose order a topic is about; nothing for other topics. Such a topic needs a token of its own. */
export function parseOrderTopic(topic: string): { organizationId: string; orderId: string } | undefined {
  const [, organizationId, orderId] = ORDER_TOPIC.exec(topic) ?? [];
  return organizationId && orderId ? { organizationId, orderId } : undefined;
}

/** A key is a whole topic or a family's name. */
export const isTopicUnderKey = (topic: string, key: string) => topic === key || topic.startsWith(`${key}.`);
