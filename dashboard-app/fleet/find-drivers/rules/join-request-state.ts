/*
 * Works out how a driver's join request stands to one fleet and sorts requests into the groups of
 * the search. groupJoinRequests filters and orders the requests first, then sends each through
 * joinRequestState and the `groups` table, so the nearest-first order holds inside each group as
 * well.
 */
import type { DriverJoinRequest } from "#app/fleet/people/join-requests";

/** Where a driver's search stands for one fleet; the last part of the keys `status`. */
export type JoinRequestState =
  "available" | "offerSent" | "reserved" | "elsewhere" | "dismissed" | "withdrawn" | "joined" | "joinedElsewhere";

type Held = Pick<DriverJoinRequest, "status" | "fleetId" | "offer">;

export function joinRequestState({ status, fleetId, offer }: Held, organizationId: string): JoinRequestState {
  const isOwn = fleetId === organizationId;
  switch (status) {
    case "pending":
    case "reopened":
      return "available";
    // Ownership counts from here on: a request in review at another fleet is "elsewhere" whether
    // or not it carries an offer.
    case "in_review":
      if (!isOwn) return "elsewhere";
      return offer ? "offerSent" : "reserved";
    case "confirmed":
      return isOwn ? "joined" : "joinedElsewhere";
    // Only statuses that are also names in JoinRequestState may reach this branch; another one
    // fails to compile.
    default:
      return status;
  }
}

export const canSendOffer = (state: JoinRequestState): boolean => state === "available" || state === "reserved";

/**
 * This order is also the order of the keys in the Map that groupJoinRequests returns.
 */
export const JOIN_REQUEST_GROUPS = ["offers", "available", "elsewhere", "archived"] as const;
export type JoinRequestGroup = (typeof JOIN_REQUEST_GROUPS)[number];

const groups: Record<JoinRequestState, JoinRequestGroup> = {
  available: "available",
  offerSent: "offers",
  reserved: "offers",
  elsewhere: "elsewhere",
  dismissed: "archived",
  withdrawn: "archived",
  joined: "archived",
  joinedElsewhere: "archived",
};

export type JoinRequestFilter = {
  /** In kilometres; nothing for everywhere. */
  radiusKm: number | null;
  licenseClass: string | null;
  employmentType: string | null;
};

/** The drivers that fit, by how they stand to the fleet; the nearest come first. */
export function groupJoinRequests(
  requests: readonly DriverJoinRequest[],
  { radiusKm, licenseClass, employmentType }: JoinRequestFilter,
  organizationId: string,
): Map<JoinRequestGroup, DriverJoinRequest[]> {
  // A missing distance counts as infinite: it fails a radius of 50, passes a radius of null and
  // sorts last. Two such drivers give Infinity - Infinity, which is NaN, and `|| 0` turns that
  // into a tie.
  const distanceOf = ({ profile }: DriverJoinRequest) => profile.distanceKm ?? Number.POSITIVE_INFINITY;
  const fitting = requests
    .filter(
      (request) =>
        (radiusKm === null || distanceOf(request) <= radiusKm) &&
        (licenseClass === null || request.screening.licenseClasses.includes(licenseClass)) &&
        (employmentType === null || request.screening.employmentTypes.some((type) => type === employmentType)),
    )
    .sort((one, other) => distanceOf(one) - distanceOf(other) || 0);
  const groupOf = (request: DriverJoinRequest) => groups[joinRequestState(request, organizationId)];
  // A group without drivers still gets its key, with an empty list.
  return new Map(
    JOIN_REQUEST_GROUPS.map((group) => [group, fitting.filter((request) => groupOf(request) === group)] as const),
  );
}
