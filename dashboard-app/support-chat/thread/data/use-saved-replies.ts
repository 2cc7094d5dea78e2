import { useQuery } from "@tanstack/react-query";
import { useOnboardingStatus } from "#app/runtime";
import { canAccessBusinessOrdersFromRoles, canAccessFleetControlCenter, useActiveMemberRoles } from "#app/session";
import { chatQueryKeys, listSavedReplies } from "#app/support-chat/client";

/** The answers that an organization's people share. */
export const useSavedReplies = (organizationId: string) =>
  useQuery({
    queryKey: chatQueryKeys.savedReplies(organizationId),
    queryFn: ({ signal }) => listSavedReplies(organizationId, signal),
    meta: { silent: true },
  });

/** Everybody in a fleet or a business uses saved replies. Those who run its orders write them. */
export function useSavedReplyRights(organizationId: string): { canUse: boolean; canManage: boolean } {
  const { data: status } = useOnboardingStatus();
  const type = status?.organizations.find(({ id }) => id === organizationId)?.type;
  const canUse = type === "fleet" || type === "business";
  const { roles } = useActiveMemberRoles(canUse);
  const isRunning = type === "fleet" ? canAccessFleetControlCenter : canAccessBusinessOrdersFromRoles;
  return { canUse, canManage: canUse && isRunning(roles) };
}
