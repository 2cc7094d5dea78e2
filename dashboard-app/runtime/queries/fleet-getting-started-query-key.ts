/** The first steps of every fleet. */
export const FLEET_GETTING_STARTED_QUERY_KEY = ["dashboard", "fleet-getting-started"] as const;

/** Under which key the first steps of a fleet lie. Whoever completes one of them reads them anew. */
export const fleetGettingStartedQueryKey = (organizationId: string | null | undefined) =>
  [...FLEET_GETTING_STARTED_QUERY_KEY, organizationId ?? null] as const;
