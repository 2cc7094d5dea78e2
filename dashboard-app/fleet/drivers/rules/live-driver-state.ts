/*
 * Turns a driver state message of the dispatch service into a plain, checked record. Reports that
 * name no driver or status, or that belong to another organization, yield null. In the others a
 * doubtful detail is left out or set to null or "unknown", so one bad value does not cost the
 * whole report. Optional fields are spread in, which means that a missing value leaves no key
 * behind.
 */
import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { DataFreshness, DriverRestrictionCause, type DriverState } from "#sdk/gen/dispatch/v1/dispatch_pb";

export type DriverLocation = { latitude: number; longitude: number };
export type OfflineReason =
  "none" | "driver_requested" | "missed_offers" | "fleet_forced" | "platform_forced" | "unknown";
export type PresenceHealth = "unknown" | "fresh" | "stale";

/** What a driver's app reports, checked. */
export type LiveDriverState = {
  /** The driver's user id. */
  driverId: string;
  /** In the platform's words; `toRosterStatus` reduces them. */
  status: string;
  location: DriverLocation | null;
  locationRedacted: boolean;
  locationRedactionReason?: string;
  headingDegrees?: number;
  lastSeenAt?: string;
  serverReceivedAt?: string;
  statusChangedAt?: string;
  updatedAt?: string;
  offlineReason: OfflineReason;
  presenceHealth: PresenceHealth;
};

/**
 * A cause that is not listed here ends up as "unknown", which differs from "none" for an
 * unspecified one.
 */
const OFFLINE_REASONS: Partial<Record<DriverRestrictionCause, OfflineReason>> = {
  [DriverRestrictionCause.UNSPECIFIED]: "none",
  [DriverRestrictionCause.DRIVER_REQUESTED]: "driver_requested",
  [DriverRestrictionCause.MISSED_OFFERS]: "missed_offers",
  [DriverRestrictionCause.FLEET_FORCED]: "fleet_forced",
  [DriverRestrictionCause.PLATFORM_FORCED]: "platform_forced",
};
const HEALTH: Partial<Record<DataFreshness, PresenceHealth>> = {
  [DataFreshness.FRESH]: "fresh",
  [DataFreshness.STALE]: "stale",
};

/** Nothing for a report without a driver or a status, and for one of another organization. */
export function toLiveDriverState(
  state: DriverState,
  { organizationId = "" }: { organizationId?: string } = {},
): LiveDriverState | null {
  const [driverId, status] = [state.driverId.trim(), state.status.trim()];
  // A blank organization switches the comparison off, and reports of any fleet are accepted.
  const wanted = organizationId.trim();
  if (!driverId || !status || (wanted && state.organizationId.trim() !== wanted)) return null;

  // Comparisons with NaN are false, so a missing heading fails the range check below and is left
  // out.
  const { locationRedacted, headingDegrees = Number.NaN } = state;
  // A redacted position is dropped even if the message carries one. The heading goes with it,
  // since it is added only beside a location.
  const location = locationRedacted ? null : locationOf(state);
  // When this is false or empty, the spread below adds nothing.
  const redactionReason = locationRedacted && state.locationRedactionReason.trim();
  return {
    driverId,
    status,
    location,
    locationRedacted,
    ...(redactionReason && { locationRedactionReason: redactionReason }),
    ...(location && headingDegrees >= 0 && headingDegrees < 360 && { headingDegrees }),
    ...time("lastSeenAt", state.lastSeenAt),
    ...time("serverReceivedAt", state.serverReceivedAt),
    ...time("statusChangedAt", state.statusChangedAt),
    ...time("updatedAt", state.updatedAt),
    offlineReason: OFFLINE_REASONS[state.offlineReason] ?? "unknown",
    presenceHealth: HEALTH[state.presenceHealth] ?? "unknown",
  };
}

/**
 * The limits themselves are valid: latitude 90 with longitude -180 is kept, while 90.5 gives null
 * and is not cut down to 90. NaN fails the comparison too.
 */
function locationOf({ location }: DriverState): DriverLocation | null {
  if (!location) return null;
  const { latitude, longitude } = location;
  const isOnEarth = Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180;
  return isOnEarth ? { latitude, longitude } : null;
}

type TimeField = "lastSeenAt" | "serverReceivedAt" | "statusChangedAt" | "updatedAt";

/**
 * Gives an object to spread, with the one field or with none. The check for a finite time has to
 * come first, because `toISOString` throws on an invalid date. Zero seconds is a valid time and
 * gives 1970-01-01T00:00:00.000Z.
 */
function time(field: TimeField, timestamp: Timestamp | undefined): { [Field in TimeField]?: string } {
  const date = timestamp && timestampDate(timestamp);
  return date && Number.isFinite(date.getTime()) ? { [field]: date.toISOString() } : {};
}
