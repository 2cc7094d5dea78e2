/**
 * What the platform tells people, by its names. Beside a kind stands the text of a screen that promises it: neither of them goes
 * without the other.
 */
export const NOTIFICATION_KINDS = [
  "lifecycle.reminder", // tmsContract.volume.sheetLead: "We let you know before you reach the limit."
  "chat.message_created",
  "order.assigned",
  "order.cancelled",
  "order.carrier_declined",
  "order.carrier_offer_expired",
  "order.carrier_offered",
  "order.claim_ended",
  "order.delivered",
  "order.driver_found",
  "order.issue_status_changed",
  "order.job_accepted", // driverJobs.toast.acceptedFleet: "Your dispatcher has been notified."
  "order.pickup_reminder", // series.order.horizonHint: "The driver is reminded before each pickup."
  "order.price_changed",
  "order.rescheduled", // orderEdit.driverNotified: "The driver will be notified."
  "order.route_updated", // orderEdit.driverNotified
  "order.taken_away",
  "mission.enrolled",
  "mission.reward_available",
  "marketplace.demand_available",
  "tour.released",
  "tour.revised",
  "tour.stop_not_possible", // fleetDriver.execution.notPossible.sent: "Dispatch informed."
  "fleet_verification.approved", // fleetMarketplaceReadiness.submission.in_review.body: "We let you know as soon as we are done."
  "fleet_verification.changes_requested",
  "fleet_verification.rejected",
  "fleet_verification.owner_action_needed",
  "fleet_verification.submitted",
  "fleet.compliance_expiring",
  "fleet.customer_connected", // favoriteProviders.connectionNotice: "… adding it connects your workspace and notifies the fleet."
  "fleet.reliability_changed",
  "tax.details_required",
  "driver.onboarding_changes_requested",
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

export type NotificationKind = (typeof NOTIFICATION_KINDS)[number];
