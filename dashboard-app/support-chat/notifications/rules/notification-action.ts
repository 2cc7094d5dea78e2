/*
 * Turns a notification's payload into one tagged action that says where the notice leads on the
 * application showing it. The payload and its kind are read first, then a chain of rules runs from
 * top to bottom, with special cases ahead of the general fallbacks to an order or a conversation.
 * Some rules end the search with null when an identifier is missing, others let the next rule try,
 * so their order and their returns matter. Apart from an external link, the result holds
 * identifiers and keys rather than paths, and `notificationActionHref` makes the page from them.
 */
import type { RebookingReference } from "#app/orders";
import { PUBLIC_BASE_DOMAIN } from "#sdk/addresses";
import type { NotificationKind } from "#sdk/notifications";
import { type NotificationPayload, type NotificationSurface, payloadOf, payloadText } from "./inbox-notification";
import { type LifecycleActionKey, lifecycleActionKeyOf, lifecycleReminderOf } from "./lifecycle-reminder";
import { isTenderNotificationKind, notificationKindOf } from "./notification-kinds";
import { PLATFORM_ACCESS_STEPS, type PlatformAccessStep } from "./platform-access";

/**
 * Without `as const` this would be a plain `string[]`, which the `satisfies` check of the table
 * below refuses.
 */
const DRIVER_APP = ["driver_mobile"] as const;
const DASHBOARD = ["dashboard"] as const;

/** Places without further details, and the applications that have them. */
export const ROUTE_TYPE_SURFACES = {
  driver_home: DRIVER_APP,
  driver_onboarding_compliance: DRIVER_APP,
  driver_documents: DRIVER_APP,
  driver_reliability: DRIVER_APP,
  driver_dispatch_offers: DRIVER_APP,
  workspace_select: DRIVER_APP,
  banner_program: DRIVER_APP,
  fleet_marketplace: DASHBOARD,
  fleet_reliability: DASHBOARD,
  fleet_compliance: ["dashboard", "driver_mobile"],
  tax_details: ["dashboard", "driver_mobile"],
} as const satisfies Record<string, readonly NotificationSurface[]>;

/**
 * Derived from the table, so that a new entry there is at once a valid action type.
 */
type RouteType = keyof typeof ROUTE_TYPE_SURFACES;

/**
 * The kind alone is not enough: the surface must also be listed for the route type.
 * "fleet.reliability_changed" opens fleet_reliability on the dashboard, but on driver_mobile it
 * goes on to the order or conversation fallback.
 */
const KIND_ROUTE_TYPES: Partial<Record<NotificationKind, RouteType>> = {
  "fleet.compliance_expiring": "fleet_compliance",
  "fleet.reliability_changed": "fleet_reliability",
  "tax.details_required": "tax_details",
  "driver.onboarding_changes_requested": "driver_onboarding_compliance",
};

/** What a notice lets the user do: where he gets to, and with what. */
export type NotificationAction =
  | { type: "conversation"; conversationId: string; organizationId?: string }
  | { type: "order"; orderId: string; dispatch?: true }
  | { type: "tour"; tourId: string; orderId?: string }
  | { type: "tender"; tenderId: string; recipientKind: "fleet" | "driver" }
  | { type: "mission"; campaignId: string; participationId?: string }
  | { type: "support_case"; orderId: string; issueId: string }
  | { type: "fleet_platform_access"; organizationId?: string; step?: PlatformAccessStep; onlinePayment?: true }
  | { type: "external_link"; url: string; label?: string }
  | { type: "rebook_order"; reference: RebookingReference }
  | { type: "lifecycle_action"; actionKey: LifecycleActionKey }
  | { type: "fleet_join" | RouteType };

/**
 * An unescaped dot would match any character, and other hosts of the same shape would pass.
 */
const escapedDomain = PUBLIC_BASE_DOMAIN.replaceAll(".", "\\.");
/**
 * After the host or channel name the link must end or go on with "/", "?" or "#". A further
 * ".example" or a port after the domain therefore does not match, nor does white space in the
 * rest.
 */
const REST = "(?:[/?#]\\S*)?$";

/** Where a broadcast may lead: our own sites, and channels on WhatsApp. */
export const EXTERNAL_LINK_PATTERNS = [
  new RegExp(`^https://(?:[a-z0-9-]+\\.)*${escapedDomain}${REST}`, "i"),
  new RegExp(`^https://(?:www\\.)?whatsapp\\.com/channel/[a-z0-9_-]+${REST}`, "i"),
];
const MAX_LINK_LENGTH = 2048;
const ORGANIZATION_ID = /^[A-Za-z0-9_-]{1,128}$/;

/**
 * The patterns carry no "g" flag, so `test` keeps no position between calls and they can be
 * shared.
 */
const isAllowedLink = (url: string) =>
  url.length <= MAX_LINK_LENGTH && EXTERNAL_LINK_PATTERNS.some((pattern) => pattern.test(url));

/** Where a notice leads on one of the platform's applications; nothing when it leads nowhere. The first rule that fits decides. */
export function notificationActionOf(value: unknown, surface?: NotificationSurface): NotificationAction | null {
  const payload = payloadOf(value);
  if (!payload) return null;
  const kind = notificationKindOf(payload);
  const read = (name: string) => payloadText(payload, name);
  const isDashboard = surface === "dashboard";
  const isDriverApp = surface === "driver_mobile";

  // Reminders are settled here for good: a null does not fall through to the order rule, even if
  // the payload has an orderId.
  if (kind === "lifecycle.reminder") return surface ? lifecycleAction(payload, surface) : null;

  // A link that is missing or not allowed does not end the search; the broadcast is then treated
  // like other notices by the rules below.
  if (surface && surface !== "admin" && read("broadcastId")) {
    const [url, label] = [read("actionUrl"), read("actionLabel")];
    // Spreading a missing or empty label adds nothing, so the key is absent instead of undefined.
    // The other optional fields below work the same way.
    if (url && isAllowedLink(url)) return { type: "external_link", url, ...(label && { label }) };
  }
  // These two go by the payload's `type`, so they also hold when the kind is unknown and therefore
  // null.
  if (isDriverApp && read("type") === "fleet-join") return { type: "fleet_join" };
  if (isDriverApp && read("type") === "driver-onboarding-review") return { type: "workspace_select" };

  const [orderId, issueId, conversationId] = [read("orderId"), read("issueId"), read("conversationId")];
  // Must stand before the conversation rule: a chat message on the dashboard that names both an
  // order and an issue opens the case. With one of the two missing it goes on to its conversation.
  const isCase =
    (kind === "order.issue_status_changed" && surface !== undefined && surface !== "admin") ||
    (kind === "chat.message_created" && isDashboard);
  if (isCase && orderId && issueId) return { type: "support_case", orderId, issueId };

  // Applies without a surface too. A missing campaignId ends in null, not in the order fallback.
  if ((kind === "mission.enrolled" || kind === "mission.reward_available") && surface !== "admin") {
    const [campaignId, participationId] = [read("campaignId"), read("participationId")];
    return campaignId ? { type: "mission", campaignId, ...(participationId && { participationId }) } : null;
  }
  if (kind === "chat.message_created" && conversationId) return conversationAction(payload, conversationId);
  if (kind === "marketplace.demand_available" && isDriverApp) return { type: "driver_home" };
  const isForDispatch = read("audience") === "fleet_operator";
  if (kind === "marketplace.demand_available" && isDashboard && isForDispatch) return { type: "fleet_marketplace" };

  // A tour notice without a tourId leads nowhere, even when it has an orderId, which is only
  // passed along as an extra.
  if (kind?.startsWith("tour.") && (isDashboard || isDriverApp)) {
    const tourId = read("tourId");
    return tourId ? { type: "tour", tourId, ...(orderId && { orderId }) } : null;
  }
  if (isTenderNotificationKind(kind) && isDashboard) {
    const [tenderId, recipientKind] = [read("tenderId"), read("recipientKind")];
    // Comparing with both literals also narrows the text to the type that the action requires.
    const isKnown = recipientKind === "fleet" || recipientKind === "driver";
    return tenderId && isKnown ? { type: "tender", tenderId, recipientKind } : null;
  }
  if (kind?.startsWith("fleet_verification.") && (isDashboard || isDriverApp)) {
    const isOnlinePayment = read("scope") === "online_payment";
    return platformAccessAction(payload, isOnlinePayment && { onlinePayment: true });
  }
  // Must come before the table lookup, which sends this kind to driver_onboarding_compliance
  // whatever its review status is.
  if (isDriverApp && kind === "driver.onboarding_changes_requested" && read("reviewStatus") === "approved") {
    return { type: "driver_documents" };
  }
  const routeType = kind && KIND_ROUTE_TYPES[kind];
  // The wider type is needed because `includes` on a literal tuple accepts only that tuple's own
  // members.
  const surfaces: readonly NotificationSurface[] = routeType ? ROUTE_TYPE_SURFACES[routeType] : [];
  if (routeType && surface && surfaces.includes(surface)) return { type: routeType };

  // An order wins over a conversation when both are named.
  if (orderId) return { type: "order", orderId, ...(isDashboard && isForDispatch && { dispatch: true }) };
  return conversationId ? conversationAction(payload, conversationId) : null;
}

function conversationAction(payload: NotificationPayload, conversationId: string): NotificationAction {
  const organizationId = payloadText(payload, "organizationId") ?? payloadText(payload, "conversationOrganizationId");
  return { type: "conversation", conversationId, ...(organizationId && { organizationId }) };
}

function platformAccessAction(
  payload: NotificationPayload,
  purpose: { onlinePayment: true } | false = false,
): NotificationAction | null {
  // A missing organization is fine and is left out, but one that breaks the pattern cancels the
  // whole action.
  const organizationId = payloadText(payload, "organizationId");
  if (organizationId && !ORGANIZATION_ID.test(organizationId)) return null;
  const wanted = payloadText(payload, "platformAccessStep");
  // `find` returns the list's own entry and with it the narrow type. An unknown step is dropped
  // while the action stays.
  const step = PLATFORM_ACCESS_STEPS.find((known) => known === wanted);
  return {
    type: "fleet_platform_access",
    ...(organizationId && { organizationId }),
    ...(step && { step }),
    ...purpose,
  };
}

function lifecycleAction(payload: NotificationPayload, surface: NotificationSurface): NotificationAction | null {
  const actionKey = lifecycleActionKeyOf(payload, surface);
  if (!actionKey) return null;
  if (actionKey === "customer.rebook") {
    const reference = lifecycleReminderOf(payload)?.rebooking;
    return reference ? { type: "rebook_order", reference } : null;
  }
  // With an organization these two become a platform access action, which can carry it. Without
  // one they stay lifecycle actions and are resolved for the workspace that is open.
  const isAboutAccess = actionKey === "fleet.review_verification" || actionKey === "fleet.setup_payouts";
  if (isAboutAccess && payloadText(payload, "organizationId")) return platformAccessAction(payload);
  return { type: "lifecycle_action", actionKey };
}

/** Whether a notice only says that there is a new message in a conversation that is listed anyway. */
export function isConversationChatNotification(
  payload: unknown,
  channelId: string,
  conversationIds: ReadonlySet<string>,
  surface: NotificationSurface,
): boolean {
  // Uses the same rules as opening the notice, so a chat message that leads to a support case does
  // not count here. Either the channel, compared without case and outer spaces, or the kind marks
  // it as chat.
  const action = notificationActionOf(payload, surface);
  if (action?.type !== "conversation" || !conversationIds.has(action.conversationId)) return false;
  return channelId.trim().toLowerCase() === "chat" || notificationKindOf(payload) === "chat.message_created";
}
