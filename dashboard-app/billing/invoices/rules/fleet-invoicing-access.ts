/*
 * Derives from the onboarding status what the active organization may do with invoicing, and
 * builds the metadata that records the switch. Both directions read the stored profile through
 * parseFleetProfile, so they agree on what it says.
 */
import { fleetProfileWithInvoicing, isFleetInvoicingEnabled, parseFleetProfile } from "#app/fleet/settings";
import { isPlainObject, type OnboardingStatus } from "#app/runtime";
import { canManageFleetBillingFromRoles, isModuleEnabled } from "#app/session";

/** Whether the plan has invoicing, whether the fleet uses it, and whether this member may. */
export type FleetInvoicingAccess = { included: boolean; enabled: boolean; canManage: boolean };

const NO_ACCESS: FleetInvoicingAccess = { included: false, enabled: false, canManage: false };

export const findActiveOrganization = (status: OnboardingStatus | undefined) =>
  status?.activeOrganizationId ? status.organizations.find(({ id }) => id === status.activeOrganizationId) : undefined;

export function fleetInvoicingAccess(status: OnboardingStatus | undefined): FleetInvoicingAccess {
  const organization = findActiveOrganization(status);
  // This also covers a missing status or organization, whose type is undefined.
  if (organization?.type !== "fleet") return NO_ACCESS;
  return {
    included: isModuleEnabled(status?.organizationEntitlements, "invoicing", { missingDefault: false }),
    enabled: isFleetInvoicingEnabled(parseFleetProfile(organization.metadata)),
    canManage: canManageFleetBillingFromRoles(organization.role),
  };
}

/** The organization's metadata with the switch in its new place. Whatever else stands there stays, known here or not. */
export function withFleetInvoicingProfile(metadata: unknown, isOn: boolean, now: string): Record<string, unknown> {
  // An empty string skips JSON.parse, which would throw on it, and counts as no metadata yet.
  const parsed: unknown = typeof metadata === "string" && metadata ? JSON.parse(metadata) : metadata;
  // An array or a bare number is refused, since going on would replace it with a fresh object and
  // lose it.
  if (parsed != null && parsed !== "" && !isPlainObject(parsed)) throw new Error("Unreadable organization metadata");
  const stored = isPlainObject(parsed) ? parsed : {};
  const profile = isPlainObject(stored.fleetProfile) ? stored.fleetProfile : {};
  // The order of the spreads matters: the raw profile comes first so that fields the parser drops
  // survive, and the newly written fields then win over it.
  return {
    ...stored,
    fleetProfile: { ...profile, ...fleetProfileWithInvoicing(parseFleetProfile(stored), isOn, now) },
  };
}
