/*
 * Holds the cache keys and query options for an organization's members and invitations, so that
 * several screens share one entry for each list. Options built without an organization id carry
 * skipToken and send no request. The keys are nested: invalidating the members key or the
 * invitations key also reaches the longer keys that begin with it. The dispatcher count is worked
 * out from the three shared lists and lies under the invitations key.
 */
import { type QueryClient, queryOptions, skipToken } from "@tanstack/react-query";
import * as z from "zod/mini";
import { listPhoneMembershipInvites } from "#app/fleet/people";
import { authClient, pagesByOffset, platformNow, requestDashboardJson, wholeList } from "#app/runtime";
import { countDispatchers } from "../rules/invitations";

type OrganizationId = string | null | undefined;

/**
 * Size of the first page only. The members hook also compares the length of its list with it to
 * tell whether there may be more.
 */
export const MEMBER_LIMIT = 100;
const meta = { silent: true };

/** For who belongs to a fleet and who is invited: somebody may have accepted since the page was last looked at. */
export const READ_ON_RETURN = { refetchOnMount: "always", refetchOnWindowFocus: "always" } as const;

/**
 * A missing id becomes null, so that undefined and null share one entry.
 */
export const organizationMembersQueryKey = (organizationId: OrganizationId) =>
  ["organization-members", organizationId || null] as const;

/** Begins the keys of everything that tells of an organization's invitations. */
export const organizationInvitationsQueryKey = (organizationId: OrganizationId) =>
  ["organization-invitations", organizationId || null] as const;

/**
 * Both the first page and the reading of all pages go through here, so they keep the same order,
 * and an offset means the same place in each.
 */
async function readLatestMembers(
  organizationId: string,
  part: { offset: number; limit: number },
  signal: AbortSignal | undefined,
) {
  const { data, error } = await authClient.organization.listMembers({
    query: { organizationId, sortBy: "createdAt", sortDirection: "desc", ...part },
    fetchOptions: { signal },
  });
  // The auth client hands an error back as a value. Unless it is thrown, the query would count as
  // successful.
  if (error) throw error;
  return data;
}

/** The members who joined last. */
export const organizationMembersQueryOptions = (organizationId: OrganizationId) =>
  queryOptions({
    queryKey: organizationMembersQueryKey(organizationId),
    queryFn: organizationId
      ? async ({ signal }) =>
          (await readLatestMembers(organizationId, { offset: 0, limit: MEMBER_LIMIT }, signal)).members
      : skipToken,
    meta,
  });

/** All members, a page at a time, those who joined last first. */
export const organizationMemberPages = (organizationId: string, signal?: AbortSignal) =>
  pagesByOffset((part) => readLatestMembers(organizationId, part, signal));

/** Everybody, for whoever looks for a member behind the first page. */
export const everyTeamMember = (organizationId: string) => ({
  queryKey: [...organizationMembersQueryKey(organizationId), "all"],
  // Reads page after page until the list is whole, and the signal is passed on to each page's
  // request. The key begins with the members key, so a refresh of the members covers this list
  // too.
  queryFn: async ({ signal }: { signal: AbortSignal }) =>
    (await wholeList("members", organizationMemberPages(organizationId, signal))).members,
});

export const organizationEmailInvitationsQueryOptions = (organizationId: OrganizationId) =>
  queryOptions({
    queryKey: [...organizationInvitationsQueryKey(organizationId), "email"],
    queryFn: organizationId
      ? async ({ signal }) => {
          const { data, error } = await authClient.organization.listInvitations({
            query: { organizationId },
            fetchOptions: { signal },
          });
          if (error) throw error;
          // A query function must not resolve to undefined, and readers map over the result, so no
          // data counts as an empty list.
          return data ?? [];
        }
      : skipToken,
    meta,
  });

/**
 * The id chooses the cache entry and decides whether to ask at all; the call itself is given only
 * the signal.
 */
export const fleetPhoneInvitationsQueryOptions = (organizationId: OrganizationId) =>
  queryOptions({
    queryKey: [...organizationInvitationsQueryKey(organizationId), "phone"],
    queryFn: organizationId ? ({ signal }) => listPhoneMembershipInvites(signal) : skipToken,
    meta,
  });

/**
 * A time may be missing, null or a string. The string is not checked to be a date.
 */
const time = z.nullish(z.string());

const emailStatusSchema = z.object({
  invitationId: z.string(),
  lastEmailSentAt: time,
  queuedEmailNotBefore: time,
  nextAutomaticEmailNotBefore: time,
});

/**
 * An answer whose success is anything but true doesn't fit the schema, even when its statuses are
 * well formed.
 */
const emailStatusesSchema = z.object({ statuses: z.array(emailStatusSchema), success: z.literal(true) });

/** When an invitation's e-mails went out, and when the next one will. */
export type InvitationEmailStatus = z.output<typeof emailStatusSchema>;

export async function listFleetInvitationEmailStatuses(
  organizationId: string,
  signal?: AbortSignal,
): Promise<InvitationEmailStatus[]> {
  const path = `/api/fleet/invitation-email-statuses?organizationId=${encodeURIComponent(organizationId)}`;
  return (await requestDashboardJson({ method: "GET", path, responseSchema: emailStatusesSchema, signal })).statuses;
}

/**
 * Lies under the invitations key, so whatever refreshes the invitations also has these times read
 * again.
 */
export const fleetInvitationEmailStatusesQueryOptions = (organizationId: OrganizationId) =>
  queryOptions({
    queryKey: [...organizationInvitationsQueryKey(organizationId), "email-statuses"],
    queryFn: organizationId ? ({ signal }) => listFleetInvitationEmailStatuses(organizationId, signal) : skipToken,
    meta,
  });

/** How many dispatchers a fleet has or has invited, out of the lists that other screens read too. */
export const useFleetDispatcherSeatCount = (queryClient: QueryClient, organizationId: OrganizationId) =>
  queryOptions({
    queryKey: [...organizationInvitationsQueryKey(organizationId), "dispatcher-count"],
    queryFn: organizationId
      ? async () => {
          // The lists are fetched side by side under their shared keys, so one that still counts
          // as fresh is taken from the cache. If one fails the whole count fails, and no number is
          // given from part of the lists.
          const [members, byEmail, byPhone] = await Promise.all([
            queryClient.fetchQuery(organizationMembersQueryOptions(organizationId)),
            queryClient.fetchQuery(organizationEmailInvitationsQueryOptions(organizationId)),
            queryClient.fetchQuery(fleetPhoneInvitationsQueryOptions(organizationId)),
          ]);
          // The clock is read after the lists have arrived, so the count goes by the time of
          // counting, not of asking.
          return countDispatchers(members, [...byEmail, ...byPhone], platformNow());
        }
      : skipToken,
  });
