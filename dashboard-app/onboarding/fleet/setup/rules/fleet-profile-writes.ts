/*
 * Builds the profile record of a fleet at each stage: its start, its completed setup, a later
 * change of usage and answers added afterwards. Nothing is saved here; each function returns a new
 * object and takes the time as `now`, so equal input gives equal output. The functions that change
 * a profile spread the stored one first and then override single keys, which lets keys unknown to
 * this code survive. Completion and usage change share the rules for the selection of own orders
 * and for the time of the mode.
 */
import { defaultFleetGoal, type FleetProfile, type FleetUsageMode } from "#app/fleet/settings";
import type { StoredFleetProfile } from "#app/onboarding/fleet/record";
import type { FleetSetupProgress } from "./setup-steps";

type OwnSelection = NonNullable<FleetProfile["signupTmsSelection"]>;
export type FleetSize = NonNullable<FleetProfile["size"]>;

export const FLEET_SIZES: readonly FleetSize[] = ["solo", "2-5", "6-15", "16-50", "50plus"];

/**
 * Spread over the stored progress on completion, so these three end as done even where one was
 * stored as skipped.
 */
const MAKES_THE_FLEET = { size: "done", company: "done", usage: "done" } as const;

type NewFleet = {
  usageMode: FleetUsageMode;
  ownSelection?: OwnSelection | undefined;
  size?: FleetSize | undefined;
  /**
   * False is an answer too, so this one is compared with undefined, while an empty selection or
   * size is simply left out.
   */
  ownerDrives?: boolean | undefined;
  now: string;
};

/** The profile with which a fleet begins. */
export const newFleetProfile = ({ usageMode, ownSelection, size, ownerDrives, now }: NewFleet): FleetProfile => ({
  version: 1,
  setupStatus: "pending_owner_setup",
  usageMode,
  signupUsageMode: usageMode,
  ...(ownSelection && { signupTmsSelection: ownSelection }),
  ...(size && { size }),
  ...(ownerDrives !== undefined && { ownerDrives }),
  setupProgress: MAKES_THE_FLEET,
  usageModeUpdatedAt: now,
  updatedAt: now,
});

/**
 * Choosing the same mode again keeps its time: "both" stored at T1 and confirmed at T2 stays at
 * T1. Another mode, or a stored mode without a time, gets `now`.
 */
const chosenAt = ({ usageMode, usageModeUpdatedAt }: StoredFleetProfile, mode: FleetUsageMode, now: string) =>
  (usageMode === mode && usageModeUpdatedAt) || now;

type OwnPath = OwnSelection["path"] | null;

/** The selection of the chosen path; one for another path no longer counts. */
const ownSelectionOf = (stored: StoredFleetProfile, path: OwnPath, fresh?: OwnSelection): OwnSelection | undefined => {
  // Callers write this undefined over the spread profile, which is what clears an earlier
  // selection.
  if (!path) return undefined;
  // The first selection with the chosen path wins, the stored one before the fresh one. If neither
  // has it, the path starts with an annual term and no modules.
  const known = [stored.signupTmsSelection, fresh].find((selection) => selection?.path === path);
  return known ?? { path, term: "annual", moduleIds: [] };
};

type Completion = {
  usageMode: FleetUsageMode;
  ownPath: OwnPath;
  ownerDrives: boolean;
  /** What the form of the last step said; nothing when it was skipped. */
  facts?: { size?: FleetSize | undefined; vehicleTypes: string[] } | undefined;
  now: string;
};

/** The profile once its owner has answered what a fleet needs. */
export function completedFleetProfile(
  stored: StoredFleetProfile,
  { usageMode, ownPath, ownerDrives, facts, now }: Completion,
): StoredFleetProfile {
  // The spread has to come first, or old values would win. A missing size or an empty list of
  // vehicle types leaves the stored answer alone. The first signup mode and the first completion
  // time are kept when this runs again.
  return {
    ...stored,
    version: 1,
    setupStatus: "complete",
    usageMode,
    signupUsageMode: stored.signupUsageMode ?? stored.usageMode ?? usageMode,
    signupTmsSelection: ownSelectionOf(stored, ownPath),
    ownerDrives,
    ...(facts?.size && { size: facts.size }),
    ...(facts?.vehicleTypes.length && { vehicleTypes: facts.vehicleTypes }),
    setupProgress: { ...stored.setupProgress, ...MAKES_THE_FLEET, fleet_facts: facts ? "done" : "skipped" },
    goal: defaultFleetGoal(usageMode),
    usageModeUpdatedAt: chosenAt(stored, usageMode, now),
    setupCompletedAt: stored.setupCompletedAt ?? now,
    updatedAt: now,
  };
}

/**
 * Unlike a completion, this change leaves setup status and progress alone, and it sets a new goal
 * only once the setup is complete.
 */
type UsageChange = Pick<Completion, "usageMode" | "ownPath" | "now"> & { ownSelection?: OwnSelection | undefined };

/** The profile after its owner has changed what the fleet uses the platform for. */
export const profileWithUsage = (
  stored: StoredFleetProfile,
  { usageMode, ownPath, ownSelection, now }: UsageChange,
): StoredFleetProfile => ({
  ...stored,
  version: 1,
  usageMode,
  signupTmsSelection: ownSelectionOf(stored, ownPath, ownSelection),
  ...(stored.setupStatus === "complete" && { goal: defaultFleetGoal(usageMode) }),
  usageModeUpdatedAt: chosenAt(stored, usageMode, now),
  updatedAt: now,
});

/** Adds answers given later; what was stored for other steps stays. */
export const profileWithAnswers = (
  stored: StoredFleetProfile,
  answers: Partial<Pick<FleetProfile, "size" | "ownerDrives" | "vehicleTypes">>,
  progress: FleetSetupProgress,
  now: string,
): StoredFleetProfile => ({
  ...stored,
  ...answers,
  version: 1,
  setupProgress: { ...stored.setupProgress, ...progress } as FleetProfile["setupProgress"],
  updatedAt: now,
});
