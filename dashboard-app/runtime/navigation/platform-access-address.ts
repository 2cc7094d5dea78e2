/**
 * Builds and reads the address of the platform access page, whose query carries the step, the
 * origin and the purpose. Parsing turns any query into a known origin and purpose, and that origin
 * then selects the path that leads back. Building leaves out default values to keep the address
 * short.
 */
export const PLATFORM_ACCESS_PATH = "/fleet/platform-access";

/** Where somebody came from, and where he gets back to. */
export const PLATFORM_ACCESS_RETURN_PATHS = {
  platform: "/fleet/platform",
  settings: "/fleet/settings?section=platform",
  compliance: "/fleet/settings?section=organization-compliance",
  "direct-orders": "/fleet/fleet?tab=direct-orders",
  billing: "/fleet/billing",
} as const;

export type PlatformAccessOrigin = keyof typeof PLATFORM_ACCESS_RETURN_PATHS;
export type PlatformAccessPurpose = "online-payment" | "platform";
export type PlatformAccessSearch = { from: PlatformAccessOrigin; purpose: PlatformAccessPurpose };

/**
 * Never fails: an unknown purpose becomes "platform", and an unknown or absent origin depends on
 * the purpose. "?purpose=online-payment" alone gives "direct-orders", which leads back to
 * "/fleet/fleet?tab=direct-orders".
 */
export function parsePlatformAccessSearch(search: Pick<URLSearchParams, "get">): PlatformAccessSearch {
  const purpose = search.get("purpose") === "online-payment" ? "online-payment" : "platform";
  const from = search.get("from") ?? "";
  // Looks at own keys only, so an inherited name such as "toString" is no origin; the cast below
  // relies on this.
  const isOrigin = Object.hasOwn(PLATFORM_ACCESS_RETURN_PATHS, from);
  const usual = purpose === "online-payment" ? "direct-orders" : "platform";
  return { purpose, from: isOrigin ? (from as PlatformAccessOrigin) : usual };
}

export const platformAccessReturnPath = ({ from }: Pick<PlatformAccessSearch, "from">): string =>
  PLATFORM_ACCESS_RETURN_PATHS[from];

/** The way into a fleet's application, at one of its steps. */
export function platformAccessPath(
  step?: string | null,
  { from = "platform", purpose }: { from?: string; purpose?: PlatformAccessPurpose | undefined } = {},
): string {
  const search = new URLSearchParams();
  if (step) search.set("step", step);
  if (from !== "platform") search.set("from", from);
  if (purpose === "online-payment") search.set("purpose", purpose);
  // Without a step and with defaults, no question mark is left behind.
  return search.size > 0 ? `${PLATFORM_ACCESS_PATH}?${search}` : PLATFORM_ACCESS_PATH;
}
