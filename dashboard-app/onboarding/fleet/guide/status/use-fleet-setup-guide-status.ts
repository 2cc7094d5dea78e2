import { useQuery } from "@tanstack/react-query";
import { parseJsonObject, useOnboardingStatus } from "#app/runtime";
import { normalizeRoleList } from "#auth-config";
import { fleetGettingStartedQueryOptions, isGuideActive } from "./getting-started";

/** The open fleet, and whether its member is led through the first steps: owners and admins are. */
export function useActiveFleetGuideOrganization() {
  const { data: status } = useOnboardingStatus();
  const active = status?.organizations.find(({ id }) => id === status.activeOrganizationId);
  const organization = active?.type === "fleet" ? active : null;
  const roles = normalizeRoleList(organization?.role);
  return { organization, isAllowed: roles.includes("owner") || roles.includes("admin") };
}

/** How far the owner has come with a new fleet. Pages make room for the guide while it is active. */
export function useFleetSetupGuideStatus() {
  const { organization, isAllowed } = useActiveFleetGuideOrganization();
  const query = useQuery(fleetGettingStartedQueryOptions(organization?.id ?? null, isAllowed));
  const { usageMode } = parseJsonObject(parseJsonObject(organization?.metadata).fleetProfile);
  return {
    pending: isAllowed && query.isLoading,
    active: isAllowed && isGuideActive(query.data),
    platformOnly: usageMode === "trovela_platform",
  };
}
