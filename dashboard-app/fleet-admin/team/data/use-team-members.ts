import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { useMemo } from "react";
import { fleetDriversQueryKey } from "#app/fleet/drivers";
import type { MemberRecord } from "#app/fleet/people";
import { authClient } from "#app/runtime";
import { fleetGettingStartedQueryKey } from "#app/runtime/queries";
import { laidOver } from "#app/runtime/records";
import { workspaceKeys } from "#app/session";
import { normalizeMemberDisplayList, withDriverRole } from "#auth-config";
import { type MemberRole, memberRoleValues } from "../rules/member-roles";
import { organizationMembersQueryKey, organizationMembersQueryOptions } from "./team-queries";

export type TeamMember = MemberRecord & { userId: string };

/** The members of a fleet, each person once. */
export function useTeamMembers(organizationId: string | null | undefined) {
  const query = useQuery(organizationMembersQueryOptions(organizationId));
  const members = useMemo(() => normalizeMemberDisplayList((query.data ?? []) as TeamMember[]), [query.data]);
  return { ...query, members };
}

/** Changes what a member may do, or takes him out of the fleet. */
export function useMemberChange(organizationId: string) {
  const queryClient = useQueryClient();
  const refresh = () =>
    Promise.all(
      [
        organizationMembersQueryKey(organizationId),
        fleetDriversQueryKey(organizationId),
        fleetGettingStartedQueryKey(organizationId),
        workspaceKeys.activeMemberRoles(organizationId),
      ].map((queryKey) => queryClient.invalidateQueries({ queryKey })),
    );
  const options = { onSuccess: refresh, meta: { silent: true } };
  const saveRole = useMutation({
    ...options,
    mutationFn: async ({ member, ...chosen }: { member: TeamMember; role: MemberRole; drives: boolean }) => {
      const members = await queryClient.fetchQuery({
        ...organizationMembersQueryOptions(organizationId),
        staleTime: 0,
      });
      const stored = members.find(({ id }) => id === member.id) ?? member;
      const { role, drives } = laidOver(memberRoleValues(member.role), chosen, memberRoleValues(stored.role));
      const change = { memberId: member.id, organizationId, role: withDriverRole(role ?? chosen.role, drives) };
      const { error } = await authClient.organization.updateMemberRole(change);
      if (error) throw error;
    },
  });
  const remove = useMutation({
    ...options,
    mutationFn: async (memberIdOrEmail: string) => {
      const { error } = await authClient.organization.removeMember({ memberIdOrEmail, organizationId });
      if (error) throw error;
    },
  });
  return { saveRole, remove };
}
