/*
 * Loads the roles of the active member and offers them to components through a cached query. The
 * loader throws unless the answer holds a member of the expected organization, so a failure never
 * passes for an empty list of roles. The hook takes that organization from the session, and asks
 * again every five seconds while the query is in error.
 */
import { useQuery } from "@tanstack/react-query";
import { isLeftUnread, QUERY_GC_TIMES, QUERY_STALE_TIMES, readActiveMember, useSession } from "#app/runtime";
import { normalizeRoleList } from "#auth-config";
import { workspaceKeys } from "./workspace-keys";

const RETRY_INTERVAL_MS = 5_000;

type ActiveMember = { organizationId: string; role?: unknown; roles?: unknown };
type MemberAnswer = { data: ActiveMember | null; error: { message?: string } | null };
export type ReadActiveMember = (signal?: AbortSignal) => Promise<MemberAnswer>;

/** The roles of the signed-in user in the organization that is active. */
export async function loadActiveMemberRoles(
  getActiveMember: ReadActiveMember = readActiveMember,
  expectedOrganizationId?: string,
  signal?: AbortSignal,
): Promise<string[]> {
  const { data: member, error } = await getActiveMember(signal);
  if (error) throw new Error(error.message?.trim() || "Failed to load active member roles", { cause: error });
  if (!member) throw new Error("The active organization member is unavailable");
  // The session can switch organization while the request runs. Without this check the new
  // organization's roles would be cached under the old one's key.
  if (expectedOrganizationId && member.organizationId !== expectedOrganizationId) {
    throw new Error("The active organization changed while loading member roles");
  }
  // `roles` is read only if `role` is null or undefined.
  return normalizeRoleList(member.role ?? member.roles);
}

export function useActiveMemberRoles(enabled = true) {
  const session = useSession();
  const organizationId = session.data?.session.activeOrganizationId ?? undefined;
  const query = useQuery({
    queryKey: workspaceKeys.activeMemberRoles(organizationId),
    // The undefined lets the default reader stand in.
    queryFn: ({ signal }) => loadActiveMemberRoles(undefined, organizationId, signal),
    enabled: enabled && !session.isPending && organizationId !== undefined,
    staleTime: QUERY_STALE_TIMES.STATIC,
    gcTime: QUERY_GC_TIMES.STATIC,
    retry: false,
    // Tabs and pages hang on the roles: after a failure they come as soon as the platform answers again.
    refetchInterval: ({ state }) => state.error !== null && RETRY_INTERVAL_MS,
    meta: { silent: true },
  });
  const { data, error, refetch } = query;
  // Whose roles nobody could read is not somebody without any.
  const isLoading = query.isLoading || isLeftUnread(query);
  // A disabled hook is never loading, while a session still pending is. Callers should look at
  // this and `error` before they take an empty list as "no roles".
  return { roles: data ?? [], isLoading: enabled && (session.isPending || isLoading), error, refetch };
}
