/**
 * Builds query keys that keep cached driver data apart by user and organization. Ids are trimmed,
 * and blank ones become "anonymous" or "none". The billing key starts with the shared prefix, so
 * that prefix matches every user's entry.
 */
type Id = string | null | undefined;

const scope = (userId: Id, organizationId: Id) => [userId?.trim() || "anonymous", organizationId?.trim() || "none"];

export const driverPayoutRequirementsQueryKey = (userId: Id, organizationId: Id) => [
  "driver-payout-requirements",
  ...scope(userId, organizationId),
];

/** All billing states, to read them anew. */
export const DRIVER_BILLING_STATUS_QUERY_KEY = ["driver-billing-status"] as const;

export const driverBillingStatusQueryKey = (userId: Id, organizationId: Id) => [
  ...DRIVER_BILLING_STATUS_QUERY_KEY,
  ...scope(userId, organizationId),
];

export const driverOnboardingQueryKey = (userId: Id, organizationId: Id) => [
  "dashboard-driver-onboarding",
  ...scope(userId, organizationId),
];
