/*
 * Reads the members whose accounts are unfinished and keeps, beside them, what the drawer shows.
 * The query result is narrowed by scope, then offered both as a list and as a map by member id.
 * The drawer state remembers the organization it was opened for and is compared with the present
 * one on each render, so no effect is needed to reset it.
 */
import { useQuery } from "@tanstack/react-query";
import { useMemo, useState } from "react";
import { normalizeRoleList } from "#auth-config";
import { listFleetMemberSetup, type MemberSetupEntry } from "./member-setup-client";

export const fleetMemberSetupQueryKeys = {
  list: (organizationId: string | null | undefined) => ["fleet-member-setup", organizationId || null] as const,
  preview: (organizationId: string, memberId: string, locale: string) =>
    ["fleet-member-setup-preview", organizationId, memberId, locale] as const,
};

const STALE_MS = 30_000;
/**
 * One shared array, because a new one on each render would make the memos below run again each
 * time.
 */
const NOBODY: MemberSetupEntry[] = [];

/** What the drawer shows: the list of members, one of them, or one reached through the list. */
type MemberSetupDrawerState = { organizationId: string; memberId: string | null; overview: boolean };

/** The members who have not finished their accounts; drivers alone for the list of drivers. */
export function useFleetMemberSetupList(
  organizationId: string | null | undefined,
  enabled: boolean,
  scope: "team" | "drivers" = "team",
) {
  const [drawer, setDrawer] = useState<MemberSetupDrawerState | null>(null);
  const query = useQuery({
    queryKey: fleetMemberSetupQueryKeys.list(organizationId),
    queryFn: ({ signal }) => {
      // Narrows the type, and also covers a refetch by hand, which runs this function even while
      // the query is disabled.
      if (!organizationId) throw new Error("An active workspace is required");
      return listFleetMemberSetup(organizationId, signal);
    },
    enabled: enabled && Boolean(organizationId),
    staleTime: STALE_MS,
    meta: { silent: true },
  });
  // A disabled query still returns what is cached, so the list is emptied here as well.
  const known = enabled ? (query.data ?? NOBODY) : NOBODY;
  const members = useMemo(
    () => (scope === "team" ? known : known.filter(({ role }) => normalizeRoleList(role).includes("driver"))),
    [known, scope],
  );
  const byMemberId = useMemo(() => new Map(members.map((member) => [member.memberId, member])), [members]);

  // After a switch of the workspace the drawer of the old one is closed.
  const current = enabled && drawer?.organizationId === organizationId ? drawer : null;
  // Does nothing without an organization.
  const open = (state: Omit<MemberSetupDrawerState, "organizationId">) =>
    organizationId && setDrawer({ organizationId, ...state });
  return {
    query,
    members,
    byMemberId,
    openMember: ({ memberId }: MemberSetupEntry) => open({ memberId, overview: false }),
    openOverview: () => open({ memberId: null, overview: true }),
    drawerProps: {
      organizationId: organizationId ?? null,
      members,
      open: current !== null,
      memberId: current?.memberId ?? null,
      overview: current?.overview ?? false,
      // Keeps the overview flag, so null leads from a member back to the list.
      onSelectMember: (memberId: string | null) => open({ memberId, overview: true }),
      onOpenChange: (isOpen: boolean) => {
        // Only closing is handled, since opening needs to know what to show.
        if (!isOpen) setDrawer(null);
      },
    },
  };
}
