/** A module of the platform that an organization has, or has not. */
export type Entitlement = { module: string; enabled?: boolean | null };
export type Entitlements = readonly Entitlement[] | null | undefined;

export function isModuleEnabled(
  entitlements: Entitlements,
  module: string,
  { missingDefault }: { missingDefault: boolean },
): boolean {
  return entitlements?.find((entry) => entry.module === module)?.enabled ?? missingDefault;
}

type ModuleMatch = { match?: "all" | "any"; missingDefault?: boolean };

export function modulesEnabled(
  entitlements: Entitlements,
  modules: readonly string[],
  { match = "any", missingDefault = false }: ModuleMatch = {},
): boolean {
  if (modules.length === 0) return true;
  const isEnabled = (module: string) => isModuleEnabled(entitlements, module, { missingDefault });
  return match === "all" ? modules.every(isEnabled) : modules.some(isEnabled);
}

export const fleetModuleEnabled = (entitlements: Entitlements, module: string): boolean =>
  isModuleEnabled(entitlements, module, { missingDefault: false });

/** Whether a screen offers a module instead of hiding it: the organization is known not to have it. */
export const fleetModuleUpsell = (entitlements: Entitlements, module: string): boolean =>
  Boolean(entitlements) && !fleetModuleEnabled(entitlements, module);

export const hasMarketplacePlatformAccess = (entitlements: Entitlements): boolean =>
  modulesEnabled(entitlements, ["platform_orders", "marketplace_dispatch"], { match: "all" });
