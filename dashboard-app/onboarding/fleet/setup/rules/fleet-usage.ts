import { type FleetProfile, type FleetUsageMode, usageIncludesMarketplace } from "#app/fleet/settings";
import { type TmsSignupSelection, tmsSignupWorkspaces } from "#app/plans-payments/contract";

/** How a fleet manages its own orders here: all of it, or only the proofs of delivery. */
export type OwnOrdersPath = NonNullable<FleetProfile["signupTmsSelection"]>["path"];

/** What a fleet wants from the platform. */
export type FleetUsageSelection = { platform: boolean; own: OwnOrdersPath | null };

export const NO_USAGE: FleetUsageSelection = { platform: false, own: null };

/** Nothing while neither is chosen. */
export function usageModeOf({ platform, own }: FleetUsageSelection): FleetUsageMode | undefined {
  if (own) return platform ? "both" : "trovela_os";
  return platform ? "trovela_platform" : undefined;
}

export function usageOfProfile(profile: FleetProfile | null): FleetUsageSelection {
  const mode = profile?.usageMode;
  if (!mode) return NO_USAGE;
  const own = mode === "trovela_platform" ? null : (profile.signupTmsSelection?.path ?? "disposition");
  return { platform: usageIncludesMarketplace(mode), own };
}

/** What a choice on the public price page means. */
export const usageOfTmsSelection = (selection: TmsSignupSelection): FleetUsageSelection => {
  const { platform = false, own = null } = tmsSignupWorkspaces(selection) ?? {};
  return { platform, own };
};

/** What the free-text assistant proposes; null keeps what is chosen. */
export type ProposedUsage = { platform: boolean | null; own: OwnOrdersPath | "none" | null };

export function withProposedUsage(
  chosen: FleetUsageSelection,
  { platform, own }: ProposedUsage,
  isOwnLocked: boolean,
): FleetUsageSelection {
  const proposedOwn = own === "none" ? null : (own ?? chosen.own);
  return { platform: platform ?? chosen.platform, own: isOwnLocked ? chosen.own : proposedOwn };
}
