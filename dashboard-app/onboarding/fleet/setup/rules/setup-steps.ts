import { choice, flag, organizationId, returnPath, searchScheme } from "#app/runtime/search";

/** What a new fleet is asked, in this order. The first three answers make the workspace. */
export const FLEET_SETUP_STEPS = [
  "size",
  "company",
  "usage",
  "fleet_facts",
  "platform_questions",
  "lists",
  "drivers",
  "platform_access",
] as const;

export type FleetSetupStep = (typeof FLEET_SETUP_STEPS)[number];
export type FleetSetupProgress = Partial<Record<string, "done" | "skipped">>;

export const fleetOnboardingSearch = searchScheme({
  fleet: organizationId,
  step: choice(...FLEET_SETUP_STEPS),
  resume: flag,
  returnTo: returnPath,
});

type Answers = { hasMode: boolean; platform: boolean; drivesAlone: boolean };

/** The steps for such a fleet. Until it has said how it works, it sees all of them. */
export const fleetSetupSteps = ({ hasMode, platform, drivesAlone }: Answers): FleetSetupStep[] =>
  FLEET_SETUP_STEPS.filter((step) => {
    if (step === "platform_questions" || step === "platform_access") return platform || !hasMode;
    // Who drives alone has nobody to invite.
    return step !== "drivers" || !drivesAlone;
  });

/** Where the setup goes on; nothing when it is complete. */
export const openSetupStep = (
  steps: readonly FleetSetupStep[],
  progress: FleetSetupProgress,
): FleetSetupStep | undefined => steps.find((step) => !progress[step]);
