/*
 * Reads the people of an organization in two ways and brings both to the same member shape. The
 * hook asks the auth client for a single page, sorted by creation date, while the query options at
 * the end go through the fleet roster and flatten its roles into one string. The two cache under
 * different keys, so neither result replaces the other.
 */
import { useQuery } from "@tanstack/react-query";
import { readFleetRoster } from "#app/fleet/drivers";
import { authClient, QUERY_STALE_TIMES } from "#app/runtime";

/** So many are read at first. */
export const MAX_MEMBERS = 100;

/**
 * From the roster, `role` can hold several roles at once: `["admin", "driver"]` becomes
 * `"admin,driver"`. Comparing it with a single role name is therefore not enough.
 */
export type OrganizationMember = {
  id: string;
  userId: string;
  name: string;
  email: string;
  role: string;
  image?: string | null | undefined;
};

/** The people of the open organization, the newest first. */
export function useOrganizationMembers(organizationId: string | undefined, userId: string, enabled = true) {
  return useQuery({
    queryKey: ["dashboard-inbox-team-members", organizationId ?? "none", userId || "none"],
    queryFn: async ({ signal }): Promise<OrganizationMember[]> => {
      // Without an organization the answer is an empty list and no request goes out.
      if (!organizationId) return [];
      const latest = { offset: 0, limit: MAX_MEMBERS, sortBy: "createdAt", sortDirection: "desc" } as const;
      const query = { organizationId, ...latest };
      const { data, error } = await authClient.organization.listMembers({ query, fetchOptions: { signal } });
      // The client hands a failure back as a value. Throwing it is what makes the query count as
      // failed.
      if (error) throw new Error(error.message || "Failed to load members", { cause: error });
      return data.members
        .filter((member) => member.userId)
        .map(({ id, userId: memberId, role, user }) => ({
          id,
          userId: memberId,
          name: user?.name ?? "",
          email: user?.email ?? "",
          role: role ?? "",
          image: user?.image,
        }));
    },
    enabled,
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    meta: { silent: true },
  });
}

/** Reads everybody, for whoever looks for a colleague behind the first ones. */
export const everyOrganizationMember = (organizationId: string) => ({
  queryKey: ["dashboard-inbox-every-team-member", organizationId],
  queryFn: async ({ signal }: { signal: AbortSignal }): Promise<OrganizationMember[]> =>
    (await readFleetRoster(organizationId, signal)).map(({ roles, email, ...member }) => ({
      ...member,
      email: email ?? "",
      role: roles.join(","),
    })),
});
