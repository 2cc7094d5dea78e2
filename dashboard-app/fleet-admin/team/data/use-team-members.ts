import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useMemo } from "react";
import { fleetDriversQueryKey } from "#app/fleet/drivers";
import type { MemberRecord } from "#app/fleet/people";
import { authClient } from "#app/runtime";
import { shows, useChange } from "#app/runtime/changes";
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
  const readMember = async (memberId: string) => {
    const members = organizationMembersQueryOptions(organizationId);
    return (await queryClient.fetchQuery({ ...members, staleTime: 0 })).find(({ id }) => id === memberId);
  };
  const saveRole = useChange({
    onSettled: refresh,
    send: async ({ member, ...chosen }: { member: TeamMember; role: MemberRole; drives: boolean }) => {
      const stored = (await readMember(member.id)) ?? member;
      const { role, drives } = laidOver(memberRoleValues(member.role), chosen, memberRoleValues(stored.role));
      const change = { memberId: member.id, organizationId, role: withDriverRole(role ?? chosen.role, drives) };
      const { error } = await authClient.organization.updateMemberRole(change);
      if (error) throw error;
    },
    ifUnanswered: async ({ member, ...chosen }) =>
      shows(memberRoleValues((await readMember(member.id))?.role), chosen) || undefined,
  });
  const remove = useChange({
    onSettled: refresh,
    send: async (memberIdOrEmail: string) => {
      const { error } = await authClient.organization.removeMember({ memberIdOrEmail, organizationId });
      if (error) throw error;
    },
    ifUnanswered: async (memberId) => !(await readMember(memberId)) || undefined,
  });
  return { saveRole, remove };
}
