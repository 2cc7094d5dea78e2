import { fleetOnboardingSearch } from "#app/onboarding/fleet/setup";
import type { OnboardingStatus } from "#app/runtime";
import type { SessionUser } from "#app/session";
import { type GuardInput, leadTo } from "./guard-input";
import { isOwnerSetupInProgress, ownedFleets, ownedFleetsInOnboarding } from "./owned-fleets";
import {
  isFleetOnboardingIntended,
  lookUpActiveOrganization,
  lookUpOnboardingStatus,
  lookUpSession,
} from "./workspace-session";

export type FleetOnboarding = {
  /** The fleet whose set-up goes on, if one was begun. */
  existingFleetOrganization: OnboardingStatus["organizations"][number] | null;
  initialSessionUser: SessionUser | null;
};

/** Prepares the fleet's set-up, or leads an owner whose fleet is ready to it. */
export async function guardFleetOnboarding(input: GuardInput): Promise<FleetOnboarding> {
  const signedIn = await lookUpSession(input);
  if (!signedIn) return { existingFleetOrganization: null, initialSessionUser: null };
  const organizationId = signedIn.organizationId ?? (await lookUpActiveOrganization(input));
  // Without an organization there are no credentials to ask the platform anything: this is somebody's first workspace.
  if (!organizationId) return { existingFleetOrganization: null, initialSessionUser: signedIn.user };
  const status = await lookUpOnboardingStatus(input, { ...signedIn, organizationId });
  const isActive = ({ id }: { id: string }) => id === (status.activeOrganizationId ?? organizationId);
  const { fleet: resumeFleetId } = fleetOnboardingSearch(input.search);
  const begun = ownedFleetsInOnboarding(status);
  // Whoever comes back by the fleet's own address still has later steps open, or wants to change an answer.
  const existingFleetOrganization =
    status.organizations.find((fleet) => fleet.id === resumeFleetId && isOwnerSetupInProgress(fleet)) ??
    begun.find(isActive) ??
    (begun.length === 1 ? begun[0] : undefined) ??
    null;
  if (!existingFleetOrganization && !isFleetOnboardingIntended(status)) {
    const owned = ownedFleets(status);
    const ready = owned.find(isActive) ?? owned[0];
    if (ready) {
      const selection = `/${input.locale}/account-select?organizationId=${encodeURIComponent(ready.id)}`;
      leadTo(isActive(ready) ? `/${input.locale}/fleet` : selection);
    }
  }
  return { existingFleetOrganization, initialSessionUser: signedIn.user };
}
