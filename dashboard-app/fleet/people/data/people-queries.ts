import { queryOptions, skipToken } from "@tanstack/react-query";
import { QUERY_STALE_TIMES } from "#app/runtime";
import { listAccessRequestsForReview } from "#app/session";
import { listPhoneMembershipInvites } from "./phone-invites";

type OrganizationId = string | null | undefined;

export const fleetDriverInvitationsQueryKey = (organizationId: OrganizationId) =>
  ["fleet-driver-invitations", organizationId || null] as const;

/** The open invitations that went to mobile numbers, for the list of drivers. */
export const fleetDriverInvitationsQueryOptions = (organizationId: OrganizationId) =>
  queryOptions({
    queryKey: fleetDriverInvitationsQueryKey(organizationId),
    queryFn: organizationId ? ({ signal }) => listPhoneMembershipInvites(signal) : skipToken,
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    meta: { silent: true },
  });

export const membershipAccessRequestsQueryKey = (organizationId: OrganizationId) =>
  ["membership-access-requests", organizationId || null] as const;

/** Who asks to join the organization. */
export const membershipAccessRequestsQueryOptions = (organizationId: OrganizationId) =>
  queryOptions({
    queryKey: membershipAccessRequestsQueryKey(organizationId),
    queryFn: organizationId ? ({ signal }) => listAccessRequestsForReview(signal) : skipToken,
    meta: { silent: true },
  });

/** The organization's id, if it is one of the wanted kind. For pages that only one kind of organization has. @public */
export function organizationIdOfType(
  organization: { id?: unknown; type?: unknown } | null | undefined,
  type: string,
): string | null {
  if (organization?.type !== type || typeof organization.id !== "string") return null;
  return organization.id.trim() || null;
}
