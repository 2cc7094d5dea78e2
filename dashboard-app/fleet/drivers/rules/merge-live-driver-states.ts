import type { DriverLocation, LiveDriverState, OfflineReason, PresenceHealth } from "./live-driver-state";
import { type RosterStatus, toRosterStatus } from "./roster-status";

/** The fields of a driver that his app keeps up to date. */
export type LiveDriverFields = {
  userId: string;
  status: RosterStatus;
  location: DriverLocation | null;
  locationRedacted?: boolean | undefined;
  locationRedactionReason?: string | undefined;
  headingDegrees?: number | undefined;
  lastSeenAt: string | null;
  serverReceivedAt?: string | null | undefined;
  statusChangedAt?: string | null | undefined;
  offlineReason?: OfflineReason | undefined;
  presenceHealth?: PresenceHealth | undefined;
};

type MergeOptions = {
  /** The reports are complete: whoever is missing in them is offline. */
  resetUnmatched?: boolean;
};

const UNHEARD = {
  headingDegrees: undefined,
  lastSeenAt: null,
  location: null,
  locationRedacted: false,
  locationRedactionReason: undefined,
  offlineReason: "unknown",
  presenceHealth: "unknown",
  serverReceivedAt: null,
  status: "offline",
  statusChangedAt: null,
} as const satisfies Partial<LiveDriverFields>;

/** The same drivers in the same order, each as last reported. Whoever has not been heard of stays the same record. */
export function mergeLiveDriverStates<Driver extends LiveDriverFields>(
  drivers: readonly Driver[],
  states: readonly LiveDriverState[],
  onMatched?: (state: LiveDriverState) => void,
  { resetUnmatched = false }: MergeOptions = {},
): Driver[] {
  const byDriver = new Map(states.map((state) => [state.driverId, state]));
  if (byDriver.size === 0 && !resetUnmatched) return [...drivers];
  return drivers.map((driver) => {
    const state = byDriver.get(driver.userId);
    if (!state) return resetUnmatched ? { ...driver, ...UNHEARD } : driver;
    onMatched?.(state);
    return {
      ...driver,
      headingDegrees: state.headingDegrees,
      lastSeenAt: state.lastSeenAt ?? null,
      location: state.location,
      locationRedacted: state.locationRedacted,
      locationRedactionReason: state.locationRedactionReason,
      offlineReason: state.offlineReason,
      presenceHealth: state.presenceHealth,
      serverReceivedAt: state.serverReceivedAt ?? null,
      status: toRosterStatus(state.status),
      statusChangedAt: state.statusChangedAt ?? null,
    };
  });
}
