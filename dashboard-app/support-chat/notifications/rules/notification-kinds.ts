import { payloadOf } from "./inbox-notification";

const TENDER_KINDS = [
  "tender.invited",
  "tender.updated",
  "tender.reminder",
  "tender.offer_received",
  "tender.awarded",
  "tender.declined",
  "tender.withdrawn",
  "tender.expired",
  "tender.cancelled",
] as const;

/** What can have happened, in the platform's words. */
export const NOTIFICATION_KINDS = [
  "lifecycle.reminder",
  "chat.message_created",
  "order.assigned",
  "order.cancelled",
  "order.carrier_declined",
  "order.carrier_offer_expired",
  "order.carrier_offered",
  "order.delivered",
  "order.driver_found",
  "order.issue_status_changed",
  "order.route_updated",
  "mission.enrolled",
  "mission.reward_available",
  "marketplace.demand_available",
  "tour.released",
  "tour.revised",
  "tour.stop_not_possible",
  "fleet_verification.approved",
  "fleet_verification.changes_requested",
  "fleet_verification.rejected",
  "fleet_verification.owner_action_needed",
  "fleet_verification.submitted",
  "fleet.compliance_expiring",
  "fleet.reliability_changed",
  "tax.details_required",
  "driver.onboarding_changes_requested",
  ...TENDER_KINDS,
] as const;

export type NotificationKind = (typeof NOTIFICATION_KINDS)[number];

export function notificationKindOf(payload: unknown): NotificationKind | null {
  const kind = payloadOf(payload)?.kind;
  return NOTIFICATION_KINDS.find((known) => known === kind) ?? null;
}

export const isTenderNotificationKind = (kind: string | null): boolean => kind?.startsWith("tender.") ?? false;
