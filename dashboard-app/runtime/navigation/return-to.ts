import type { OrganizationType } from "#auth-config";
import { stripLocalePrefix } from "./dashboard-href";
import { isInternalHref } from "./internal-href";

const ACCOUNT_TYPE_ALIASES: Record<string, OrganizationType> = {
  business: "business",
  company: "business",
  fleet: "fleet",
  partner: "fleet",
  fleetpartner: "fleet",
  driver: "driver",
  courier: "driver",
  rider: "driver",
  personal: "personal",
  private: "personal",
  customer: "personal",
  individual: "personal",
};

/** The account type that a word in an address or a record means. */
export function accountTypeAlias(word: string | null | undefined): OrganizationType | null {
  const key = word?.toLowerCase() ?? "";
  return Object.hasOwn(ACCOUNT_TYPE_ALIASES, key) ? (ACCOUNT_TYPE_ALIASES[key] ?? null) : null;
}

const pathOf = (href: string) => href.split("?")[0] ?? "";

/** The account type whose workspace a path belongs to. */
export function accountTypeForPath(returnPath: string): OrganizationType | null {
  const path = pathOf(returnPath);
  if (!path.startsWith("/")) return null;
  const bare = stripLocalePrefix(path);
  if (bare.startsWith("/onboarding/")) return accountTypeAlias(bare.split("/")[2]);
  if (bare.startsWith("/fleet")) return "fleet";
  if (bare.startsWith("/driver")) return "driver";
  if (bare.startsWith("/business") || bare.startsWith("/claim/")) return "business";
  if (bare.startsWith("/partner-invite/")) return "fleet";
  return null;
}

export const isOnboardingPath = (path: string): boolean => stripLocalePrefix(path).startsWith("/onboarding");
export const isAccountSelectPath = (path: string): boolean => stripLocalePrefix(path).startsWith("/account-select");

/** Pages that look the same whatever workspace is open. */
const ACCOUNT_NEUTRAL_PATHS = ["/accept-invitation/", "/accept-invite/", "/account-profile", "/refer/"];

/** Whether every account type may return to an address. */
export function isAccountNeutralReturnTo(returnTo: string, locale: string): boolean {
  const path = pathOf(returnTo);
  return ACCOUNT_NEUTRAL_PATHS.some((neutral) => path.startsWith(`/${locale}${neutral}`));
}

type ReturnTarget = {
  returnTo: string | null | undefined;
  locale: string;
  accountType: OrganizationType;
  fallbackPath: string;
  /** The page that is about to lead on. */
  currentPath?: string;
};

/** Where to go after sign-in, choice of a workspace or onboarding: the wished address, if it suits the account. */
export function sanitizeReturnTo({ returnTo, locale, accountType, fallbackPath, currentPath }: ReturnTarget): string {
  if (!returnTo || !isInternalHref(returnTo)) return fallbackPath;
  const path = pathOf(returnTo);
  if (path === currentPath || isOnboardingPath(path) || isAccountSelectPath(path)) return fallbackPath;
  if (isAccountNeutralReturnTo(returnTo, locale)) return returnTo;
  const implied = stripLocalePrefix(path) === "/" ? "personal" : accountTypeForPath(returnTo);
  const isSuitable = implied === accountType || (accountType === "personal" && implied === null);
  return isSuitable ? returnTo : fallbackPath;
}
