/*
 * Decides from the onboarding status whether a member may open the driver's view of one fleet. The
 * organization must be found and be a fleet, the role must allow driving, and neither the
 * operational state nor the startup intent may block it.
 */
import type { OnboardingStatus } from "#app/runtime";
import { canAccessFleetDriver } from "../access/permissions";

const BLOCKED_LEVELS = ["suspended", "deactivated"];
const BLOCKING_INTENTS = ["driver_suspended", "driver_deactivated"];

type DriverStanding = Pick<
  OnboardingStatus,
  "organizations" | "activeOrganizationId" | "driverOperationalState" | "startupIntent"
>;

/** Whether a member may see the driver's side of a fleet. */
export function isFleetDriverViewAvailable(organizationId: string, status: DriverStanding): boolean {
  const organization = status.organizations.find(({ id }) => id === organizationId);
  if (!organization) return false;
  const { accountType } = (organization.metadata ?? {}) as { accountType?: unknown };
  // The metadata is consulted only when the organization's own type is null or undefined.
  const type = organization.type ?? accountType;
  if (typeof type !== "string" || type.trim().toLowerCase() !== "fleet") return false;
  if (!canAccessFleetDriver(organization.role)) return false;
  const { driverOperationalState: state, startupIntent, activeOrganizationId } = status;
  if (state?.organizationId === organizationId && BLOCKED_LEVELS.includes(state.level ?? "")) return false;
  // The intent names no organization, so it is held against the active one only.
  return !(activeOrganizationId === organizationId && BLOCKING_INTENTS.includes(startupIntent?.type ?? ""));
}
