import type { OnboardingStatus } from "#app/runtime";
import type { SessionUser } from "#app/session";
import { type GuardInput, leadTo } from "./guard-input";
import { ownedFleets, ownedFleetsInOnboarding } from "./owned-fleets";
import { isFleetOnboardingIntended, lookUpOnboardingStatus, lookUpSession } from "./workspace-session";

export type FleetOnboarding = {
  /** The fleet whose set-up goes on, if one was begun. */
  existingFleetOrganization: OnboardingStatus["organizations"][number] | null;
  initialSessionUser: SessionUser | null;
};

/** Prepares the fleet's set-up, or leads an owner whose fleet is ready to it. */
export async function guardFleetOnboarding(input: GuardInput): Promise<FleetOnboarding> {
  const signedIn = await lookUpSession(input);
  if (!signedIn) return { existingFleetOrganization: null, initialSessionUser: null };
  const status = await lookUpOnboardingStatus(input, signedIn);
  const isActive = ({ id }: { id: string }) => id === (status.activeOrganizationId ?? signedIn.organizationId);
  const resumeFleetId = input.search.get("fleet");
  const begun = ownedFleetsInOnboarding(status);
  const existingFleetOrganization =
    begun.find(({ id }) => id === resumeFleetId) ??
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
