import { locationFreshness } from "./location-freshness";

type LocatedDriver = { userId: string; location: object | null; lastSeenAt: string | null };

/** The dispatch board's map with a driver in its middle; nothing while nobody knows where he is. */
export function driverOnMapHref({ userId, location, lastSeenAt }: LocatedDriver, nowMs: number): string | undefined {
  if (!location || locationFreshness(lastSeenAt, nowMs) === "expired") return undefined;
  return `/fleet/dispatch?${new URLSearchParams({ driver: userId })}`;
}
