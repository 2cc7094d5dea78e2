import { authClient } from "#app/runtime";
import { type FleetRosterMember, loadFleetRoster } from "../rules/fleet-roster";

/** Everybody who belongs to an organization, drivers and colleagues alike. */
export const readFleetRoster = (organizationId: string, signal?: AbortSignal): Promise<FleetRosterMember[]> =>
  loadFleetRoster({
    organizationId,
    loadPage: (query) => authClient.organization.listMembers({ query, fetchOptions: { signal } }),
  });
