import {
  canManageFleetBillingFromRoles,
  canManageFleetPlatformAccessFromRoles,
  useActiveMemberRoles,
} from "#app/session";
import type { PlatformAccessPage } from "../rules/access-pages";

/** Who has to do a step instead: the owner alone, or owners and admins. */
export type PlatformAccessLock = "owner" | "billing";

/** Which steps of a fleet's application the member can take. */
export function usePlatformAccessRights() {
  const { roles, isLoading } = useActiveMemberRoles();
  const canManage = canManageFleetPlatformAccessFromRoles(roles);
  const canManageBilling = canManageFleetBillingFromRoles(roles);
  const isOwner = roles.includes("owner");

  function lockedBy({ id, section }: PlatformAccessPage): PlatformAccessLock | null {
    if (!canManage) return null;
    if (id === "people" && !isOwner) return "owner";
    return section === "finance" && !canManageBilling ? "billing" : null;
  }
  return {
    isLoading,
    canManage,
    canOpen: (page: PlatformAccessPage) => canManage && lockedBy(page) === null,
    lockedBy,
  };
}

export type PlatformAccessRights = ReturnType<typeof usePlatformAccessRights>;
