/*
 * Works out who the user is in the active organization and what they may see of its inbox, from
 * the session, the onboarding status and their roles. The result is memoized, so that ownActorKeys
 * stays the same array between renders and the lists built from it aren't computed again.
 */
import { useMemo } from "react";
import { useOnboardingStatus, useSession } from "#app/runtime";
import {
  canAccessBusinessOrdersFromRoles,
  canAccessFleetControlCenter,
  canAccessFleetDriver,
  canManageFleetJoinRequestsFromRoles,
  useActiveMemberRoles,
} from "#app/session";
import { dispatchActorKey, memberActorKey } from "#app/support-chat/client";
import type { InboxContext } from "../rules/inbox-filters";

/** Under which names the user reads and writes in the open workspace. */
export function useWorkspaceChatScope() {
  const user = useSession().data?.user;
  const { data: status } = useOnboardingStatus();
  const organization = status?.organizations.find(({ id }) => id === status.activeOrganizationId);
  // Also "personal" while no organization is known yet; isLoading is true then, so check it before
  // relying on the context.
  const context = (organization?.type ?? "personal") as InboxContext;
  const hasRoles = context === "fleet" || context === "business";
  const { roles, isLoading } = useActiveMemberRoles(hasRoles);
  return useMemo(() => {
    const isDispatcher = context === "fleet" && canAccessFleetControlCenter(roles);
    const actorKey = memberActorKey(organization?.id, user?.id);
    // Empty for everybody but dispatchers of a fleet, and the filter below drops it. A driver so
    // has at most one name, a dispatcher two.
    const deskKey = isDispatcher && actorKey ? dispatchActorKey(organization?.id) : "";
    return {
      context,
      organizationId: organization?.id,
      userId: user?.id ?? "",
      userName: user?.name ?? "",
      userAvatarUrl: user?.image ?? "",
      actorKey,
      dispatchActorKey: deskKey,
      ownActorKeys: [actorKey, deskKey].filter(Boolean),
      inboxAvailable:
        context === "fleet"
          ? isDispatcher || canAccessFleetDriver(roles)
          : context !== "business" || canAccessBusinessOrdersFromRoles(roles),
      seesJoinRequests: context === "fleet" && canManageFleetJoinRequestsFromRoles(roles),
      isLoading: !organization || !user || isLoading,
    };
  }, [context, organization, user, roles, isLoading]);
}

export type WorkspaceChatScope = ReturnType<typeof useWorkspaceChatScope>;
