/*
 * Lists and searches the members of a fleet, and changes their roles or removes them. The list
 * holds the latest page, while the search and the lookup of a single member can go through all
 * pages. A role change first reads the member anew and merges the choice with what it finds, so a
 * colleague's change in the meantime isn't simply overwritten. After either action the member,
 * invitation, driver, getting-started and active role entries are invalidated.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useMemo } from "react";
import { fleetDriversQueryKey } from "#app/fleet/drivers";
import { type MemberRecord, toMemberDisplay } from "#app/fleet/people";
import { authClient, findListed } from "#app/runtime";
import { shows, useChange } from "#app/runtime/changes";
import { fleetGettingStartedQueryKey } from "#app/runtime/queries";
import { useListSearch } from "#app/runtime/reading";
import { laidOver } from "#app/runtime/records";
import { workspaceKeys } from "#app/session";
import { normalizeMemberDisplayList, withDriverRole } from "#auth-config";
import { type MemberRole, memberRoleValues } from "../rules/member-roles";
import {
  everyTeamMember,
  MEMBER_LIMIT,
  organizationInvitationsQueryKey,
  organizationMemberPages,
  organizationMembersQueryKey,
  organizationMembersQueryOptions,
  READ_ON_RETURN,
} from "./team-queries";

export type TeamMember = MemberRecord & { userId: string };

/** The members of a fleet, each person once. */
export function useTeamMembers(organizationId: string | null | undefined) {
  const query = useQuery({ ...organizationMembersQueryOptions(organizationId), ...READ_ON_RETURN });
  // Depends on the data alone, so the array stays the same between renders until the query brings
  // something new.
  const members = useMemo(() => normalizeMemberDisplayList((query.data ?? []) as TeamMember[]), [query.data]);
  /** How many are listed, where there may be more. */
  const limit = query.data && query.data.length >= MEMBER_LIMIT ? MEMBER_LIMIT : undefined;
  return { ...query, members, limit };
}

/** Those of the members who fit what is typed, also behind the ones that are listed. */
export function useMemberSearch(organizationId: string, team: ReturnType<typeof useTeamMembers>, text: string) {
  const wanted = text.trim().toLowerCase();
  // Until the query has data, the listed members are undefined rather than an empty array, which
  // keeps "not loaded" apart from "nobody".
  return useListSearch({
    listed: team.data && team.members,
    hasMore: team.limit !== undefined,
    text,
    // Name, address and number are searched as one lower-case line, and a missing one adds
    // nothing: "bo" finds "Ana Bo" even without an address.
    fits(member) {
      const { label, email, phone } = toMemberDisplay(member);
      return [label, email, phone].join(" ").toLowerCase().includes(wanted);
    },
    further: () => everyTeamMember(organizationId),
  });
}

type RoleChoice = { member: TeamMember; role: MemberRole; drives: boolean };

/** The roles that the platform gets: what was chosen, over what a colleague has made of the member by now. */
function rolesOver(now: unknown, { member, ...chosen }: RoleChoice) {
  // Takes three states in order: the roles when the choice was made, the choice itself, and the
  // roles as they are now. All are brought to the same form first, so that they can be compared
  // field by field.
  const { role, drives } = laidOver(memberRoleValues(member.role), chosen, memberRoleValues(now));
  return withDriverRole(role ?? chosen.role, drives);
}

/** Changes what a member may do, or takes him out of the fleet. */
export function useMemberChange(organizationId: string) {
  const queryClient = useQueryClient();
  const refresh = () =>
    Promise.all(
      [
        organizationMembersQueryKey(organizationId),
        // What had invited somebody ends with his membership.
        organizationInvitationsQueryKey(organizationId),
        fleetDriversQueryKey(organizationId),
        fleetGettingStartedQueryKey(organizationId),
        workspaceKeys.activeMemberRoles(organizationId),
      ].map((queryKey) => queryClient.invalidateQueries({ queryKey })),
    );
  // Goes through the pages, so a member behind the first hundred is found too.
  const readMember = (memberId: string) =>
    findListed("members", organizationMemberPages(organizationId), ({ id }) => id === memberId);
  const saveRole = useChange({
    onSettled: refresh,
    send: async (choice: RoleChoice) => {
      const { id: memberId } = choice.member;
      // Read right before the update so that the merge has the current roles; if the member isn't
      // found, the roles known when choosing are used.
      const role = rolesOver((await readMember(memberId))?.role ?? choice.member.role, choice);
      const { error } = await authClient.organization.updateMemberRole({ memberId, organizationId, role });
      if (error) throw error;
    },
    async ifUnanswered(choice) {
      const now = (await readMember(choice.member.id))?.role;
      // Works out the wanted roles again from what is stored now. If the stored roles already show
      // them, the change has arrived and the answer is true, otherwise undefined.
      return shows(memberRoleValues(now), memberRoleValues(rolesOver(now, choice))) || undefined;
    },
  });
  const remove = useChange({
    onSettled: refresh,
    send: async (memberIdOrEmail: string) => {
      const { error } = await authClient.organization.removeMember({ memberIdOrEmail, organizationId });
      if (error) throw error;
    },
    // Looks the member up by id, so removal has to be called with the id for this check to mean
    // anything. A member no longer found counts as removed.
    ifUnanswered: async (memberId) => !(await readMember(memberId)) || undefined,
  });
  return { saveRole, remove };
}
