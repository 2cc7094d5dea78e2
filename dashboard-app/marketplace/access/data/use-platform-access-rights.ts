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
  const isMoney = ({ section }: PlatformAccessPage) => section === "finance";
  return {
    isLoading,
    canManage,
    canOpen: (page: PlatformAccessPage) => canManage && (!isMoney(page) || canManageBilling),
    lockedBy: (page: PlatformAccessPage): PlatformAccessLock | null =>
      canManage && isMoney(page) && !canManageBilling ? "billing" : null,
  };
}

export type PlatformAccessRights = ReturnType<typeof usePlatformAccessRights>;
