/** Under which key the first steps of a fleet lie. Whoever completes one of them reads them anew. */
export const fleetGettingStartedQueryKey = (organizationId: string | null | undefined) =>
  ["dashboard", "fleet-getting-started", organizationId ?? null] as const;
