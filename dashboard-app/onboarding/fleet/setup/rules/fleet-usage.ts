import { type FleetProfile, type FleetUsageMode, usageIncludesMarketplace } from "#app/fleet-admin/settings";
import type { TmsSignupSelection } from "./tms-return-link";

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
export const usageOfTmsSelection = ({ path, marketplace }: TmsSignupSelection): FleetUsageSelection => ({
  platform: marketplace || !path,
  own: path ?? null,
});

/** The contract to begin with for a path: as it was chosen on the price page, else the usual one. */
export const tmsSelectionFor = (path: OwnOrdersPath, chosen: TmsSignupSelection | null): TmsSignupSelection =>
  chosen?.path === path ? chosen : { path, marketplace: false, term: "annual", moduleIds: [] };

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
