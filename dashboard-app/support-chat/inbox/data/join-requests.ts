/*
 * Fetches the join requests of drivers and keeps those whose state, as seen from one organization,
 * is still open.
 */
import { joinRequestState } from "#app/fleet/find-drivers/rules";
import { type DriverJoinRequest, listFleetJoinRequests } from "#app/fleet/people/join-requests";

const OPEN_STATES = ["available", "offerSent", "reserved"];

/** The drivers that a fleet can still win. */
export async function listOpenJoinRequests(organizationId: string, signal?: AbortSignal): Promise<DriverJoinRequest[]> {
  // The organization isn't sent along; it matters only for the state below.
  const { joinRequests } = await listFleetJoinRequests(signal);
  return joinRequests.filter((request) => OPEN_STATES.includes(joinRequestState(request, organizationId)));
}
