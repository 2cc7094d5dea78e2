import {
  type DriverPresence,
  isDriverAssignableNow,
  locationFreshness,
  resolveDriverPresence,
} from "#app/fleet/driver-presence";
import type { FleetDriver } from "#app/fleet/drivers";
import { estimateDriveMinutes, haversineKm, platformNow } from "#app/runtime";

/** A driver as somebody to give an order to. */
export type AssignCandidate = {
  driver: FleetDriver;
  /** From the pickup, as far as both places are known. */
  distanceKm: number | null;
  etaMinutes: number | null;
  activeJobs: number;
  vehicleMismatch: boolean;
  score: number;
  /** At most one is. */
  recommended: boolean;
  operationalPresence: DriverPresence;
  /** Why the company does not want him to drive. */
  blockedReason: string | null;
};

export type AssignRanking = {
  pickup: { latitude: number; longitude: number } | null;
  activeJobsOf: (driver: FleetDriver) => number;
  /** Whether a driver has a vehicle that suits; nothing when he has none. */
  driverVehiclesFit?: (driverIds: string[]) => boolean | undefined;
  companyRules?: { driver: (driverId: string) => string | null | undefined } | undefined;
  nowMs?: number;
};

const STATUS_WEIGHTS: Record<string, number> = { online: 60, busy: 30, offline: 10 };
const NO_LOCATION_PENALTY = 20;
const NEARNESS_POINTS = 40;
const POINTS_PER_KM = 0.8;
const STALE_LOCATION_PENALTY = 15;
const PENALTY_PER_JOB = 4;
const VEHICLE_MISMATCH_PENALTY = 30;

/** Drivers from the most to the least suitable one. Whoever the company rules out comes last. */
export function rankAssignCandidates(drivers: readonly FleetDriver[], ranking: AssignRanking): AssignCandidate[] {
  const nowMs = ranking.nowMs ?? platformNow();
  const candidates = drivers.map((driver) => toCandidate(driver, { ...ranking, nowMs }));
  candidates.sort(
    (a, b) =>
      Number(a.blockedReason !== null) - Number(b.blockedReason !== null) ||
      b.score - a.score ||
      compareDistance(a.distanceKm, b.distanceKm),
  );
  const [first] = candidates;
  if (first) {
    first.recommended =
      first.score > 0 &&
      !first.vehicleMismatch &&
      first.blockedReason === null &&
      isDriverAssignableNow(first.driver, nowMs);
  }
  return candidates;
}

/** Who can be reached is told as it is now, while everybody keeps his place in the list. */
export function withLivePresence(
  candidates: readonly AssignCandidate[],
  drivers: readonly FleetDriver[],
  nowMs = platformNow(),
): AssignCandidate[] {
  const live = new Map(drivers.map((driver) => [driver.id, driver]));
  return candidates.map((candidate) => {
    const driver = live.get(candidate.driver.id) ?? candidate.driver;
    const operationalPresence = resolveDriverPresence(driver, nowMs);
    return operationalPresence === candidate.operationalPresence
      ? candidate
      : { ...candidate, driver, operationalPresence };
  });
}

function compareDistance(one: number | null, other: number | null): number {
  if (one === other) return 0;
  return (one ?? Number.POSITIVE_INFINITY) < (other ?? Number.POSITIVE_INFINITY) ? -1 : 1;
}

function toCandidate(driver: FleetDriver, ranking: AssignRanking & { nowMs: number }): AssignCandidate {
  const { pickup, activeJobsOf, driverVehiclesFit, companyRules, nowMs } = ranking;
  const { location, lastSeenAt } = driver;
  const distanceKm =
    location && pickup && Number.isFinite(pickup.latitude) && Number.isFinite(pickup.longitude)
      ? haversineKm(pickup.latitude, pickup.longitude, location.latitude, location.longitude)
      : null;
  const activeJobs = activeJobsOf(driver);
  const vehicleMismatch = driverVehiclesFit?.([driver.memberId, driver.userId, driver.id]) === false;
  const score =
    (STATUS_WEIGHTS[driver.status] ?? 0) +
    (distanceKm === null ? -NO_LOCATION_PENALTY : Math.max(0, NEARNESS_POINTS - distanceKm * POINTS_PER_KM)) -
    (locationFreshness(lastSeenAt, nowMs) === "live" ? 0 : STALE_LOCATION_PENALTY) -
    activeJobs * PENALTY_PER_JOB -
    (vehicleMismatch ? VEHICLE_MISMATCH_PENALTY : 0);
  return {
    driver,
    distanceKm,
    // Longer ways lead over faster roads.
    etaMinutes: estimateDriveMinutes(distanceKm, 25 + Math.min(distanceKm ?? 0, 60) * 0.7),
    activeJobs,
    vehicleMismatch,
    score: Math.round(score * 10) / 10,
    recommended: false,
    operationalPresence: resolveDriverPresence(driver, nowMs),
    blockedReason: companyRules?.driver(driver.id) || null,
  };
}
