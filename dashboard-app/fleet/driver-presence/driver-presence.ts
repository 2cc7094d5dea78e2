import { platformNow } from "#app/runtime";
import { locationFreshness } from "./location-freshness";

/** How a driver can be reached at this moment. */
export type DriverPresence = "available_now" | "busy" | "busy_connection_lost" | "reconnecting" | "offline";

/** What a driver's app has last told, as far as it decides about his presence. */
export type DriverReport = {
  /** "online", "busy", "pending" or "offline". */
  status?: string | null;
  lastSeenAt?: string | null;
  serverReceivedAt?: string | null;
  presenceHealth?: string | null;
};

/** A driver at work whose app has been silent for a while counts as connected no longer. */
export function resolveDriverPresence(driver: DriverReport, nowMs = platformNow()): DriverPresence {
  const isBusy = driver.status === "busy";
  if (!isBusy && driver.status !== "online") return "offline";
  if (!isSilent(driver, nowMs)) return isBusy ? "busy" : "available_now";
  return isBusy ? "busy_connection_lost" : "reconnecting";
}

function isSilent({ presenceHealth, serverReceivedAt, lastSeenAt }: DriverReport, nowMs: number): boolean {
  if (presenceHealth === "stale") return true;
  const reportedAt = serverReceivedAt ?? lastSeenAt;
  return Boolean(reportedAt) && locationFreshness(reportedAt, nowMs) !== "live";
}

/** A driver who is offline can be given an order: his app tells him as soon as he opens it. */
export const isAssignableDriverState = (presence: DriverPresence): boolean =>
  presence === "available_now" || presence === "offline";

export const isDriverAssignableNow = (driver: DriverReport, nowMs = platformNow()): boolean =>
  isAssignableDriverState(resolveDriverPresence(driver, nowMs));
