/*
 * Works out which organization the billing screens are about and what the member may do there. The
 * session names the active organization and a separate read delivers its record; the two can
 * disagree for a moment after a switch, so the record counts only when the ids match. Type,
 * address and signup choices are derived from that record, email and country from the session's
 * user. The result is memoized on its inputs.
 */
import { useMemo } from "react";
import { type FleetUsageMode, parseFleetProfile } from "#app/fleet/settings";
import { readMetadataAddress, trimmedText, useActiveOrganization, useSession } from "#app/runtime";
import { canManageFleetBillingFromRoles, useActiveMemberRoles } from "#app/session";

/** Who is billed, and whether the member may decide about it. */
export type ResolvedFleetBillingOrganization = {
  /**
   * True while the answer can still change. Once false, an organizationId of null means that no
   * organization is active.
   */
  isResolvingOrganization: boolean;
  organizationId: string | null;
  /** Such as "fleet". */
  organizationType: string | null;
  /**
   * Read from the organization's metadata, unlike sessionCountry, which belongs to the signed-in
   * user.
   */
  addressCountry: string;
  sessionEmail: string;
  sessionCountry: string;
  canManageBilling: boolean;
  rolesLoading: boolean;
  /**
   * Null for organizations that are not fleets, since their metadata is not parsed as a fleet
   * profile.
   */
  usageMode: FleetUsageMode | null;
  /** What the fleet chose when it signed up. */
  signupModuleIds: string[];
};

type Organization = { id: string; type?: unknown; metadata?: unknown };

/** The organization that billing screens are about: the active one, once session and record agree on it. */
export function useResolvedFleetBillingOrganization(): ResolvedFleetBillingOrganization {
  const session = useSession();
  const { data: active } = useActiveOrganization();
  const activeId = session.isPending ? null : session.data?.session.activeOrganizationId;
  // If the session already says "b" while the record is still "a", this is null, so data of the
  // former organization is not shown under the new one.
  const organization = active && active.id === activeId ? (active as Organization) : null;
  const organizationType = trimmedText(organization?.type).toLowerCase() || null;
  const isFleet = organizationType === "fleet";
  const { roles, isLoading: rolesLoading } = useActiveMemberRoles(isFleet);
  const canManageBilling = canManageFleetBillingFromRoles(roles);
  const user = session.data?.user as { email?: unknown; country?: unknown } | undefined;
  const sessionEmail = trimmedText(user?.email);
  const sessionCountry = trimmedText(user?.country);
  // In that same case this stays true until record "b" arrives. Without an active id there is
  // nothing to wait for.
  const isResolvingOrganization = session.isPending || (Boolean(activeId) && !organization);
  const { id: organizationId = null, metadata } = organization ?? {};

  // Callers get the same object until an input changes, so they can use it as a dependency.
  return useMemo(() => {
    const profile = isFleet ? parseFleetProfile(metadata) : null;
    return {
      isResolvingOrganization,
      organizationId,
      organizationType,
      addressCountry: readMetadataAddress(metadata).country,
      sessionEmail,
      sessionCountry,
      canManageBilling,
      rolesLoading,
      usageMode: profile?.usageMode ?? null,
      signupModuleIds: profile?.signupTmsSelection?.moduleIds ?? [],
    };
  }, [
    isResolvingOrganization,
    organizationId,
    organizationType,
    isFleet,
    metadata,
    sessionEmail,
    sessionCountry,
    canManageBilling,
    rolesLoading,
  ]);
}
