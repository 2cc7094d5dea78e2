/** Reaches what is known of every fleet's readiness and review. */
export const FLEET_MARKETPLACE_READINESS_QUERY_KEY = ["dashboard", "fleet-marketplace-readiness"] as const;

export const fleetMarketplaceReadinessQueryKey = (organizationId: string | null) =>
  [...FLEET_MARKETPLACE_READINESS_QUERY_KEY, organizationId] as const;

export const fleetVerificationCaseQueryKey = (organizationId: string | null) =>
  [...fleetMarketplaceReadinessQueryKey(organizationId), "case"] as const;
