/*
 * Derives from the active organization's type and the user's roles in it whether arrival notices
 * are shown, editable or locked. Business and fleet each have their own role checks, and only a
 * fleet can be locked.
 */
import { useOnboardingStatus } from "#app/runtime";
import {
  canAccessBusinessOrdersFromRoles,
  canAccessFleetControlCenter,
  canManageBusinessOperationsFromRoles,
  canManageFleetCompanyRulesFromRoles,
  fleetModuleEnabled,
} from "#app/session";

/** Who sees what the people at stops hear, and who settles it. */
export type ShipmentNotificationVisibility = {
  orgType: "business" | "fleet" | undefined;
  visible: boolean;
  canEdit: boolean;
  /** The fleet's plan does not hold it. */
  locked: boolean;
};

/**
 * Also the answer while the onboarding status is loading, since no organization is found then.
 */
const HIDDEN: ShipmentNotificationVisibility = { orgType: undefined, visible: false, canEdit: false, locked: false };

export function useShipmentNotificationVisibility(): ShipmentNotificationVisibility {
  const { data: status } = useOnboardingStatus();
  const organization = status?.organizations.find(({ id }) => id === status.activeOrganizationId);
  const roles = organization?.role;
  if (organization?.type === "business") {
    return {
      orgType: "business",
      visible: canAccessBusinessOrdersFromRoles(roles),
      canEdit: canManageBusinessOperationsFromRoles(roles),
      locked: false,
    };
  }
  if (organization?.type !== "fleet") return HIDDEN;
  // Visible and locked are worked out apart, so a fleet can be both; a caller has to check the two
  // together.
  return {
    orgType: "fleet",
    visible: canAccessFleetControlCenter(roles),
    canEdit: canManageFleetCompanyRulesFromRoles(roles),
    locked: !fleetModuleEnabled(status?.organizationEntitlements, "customer_tracking"),
  };
}
