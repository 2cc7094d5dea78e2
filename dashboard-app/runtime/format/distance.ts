import { greatCircleMeters } from "#web-maps/motion";

type Assigned = { assignment?: { driverUserId?: string; memberId?: string } };

/** How many orders each person has. People are known by user id or by member id, some by both. */
export function countAssignmentsByPerson(orders: readonly Assigned[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const { assignment } of orders) {
    for (const person of new Set([assignment?.driverUserId, assignment?.memberId])) {
      if (person) counts.set(person, (counts.get(person) ?? 0) + 1);
    }
  }
  return counts;
}

export function assignmentCountFor(
  driver: { userId?: string; memberId?: string },
  counts: ReadonlyMap<string, number>,
): number {
  return counts.get(driver.userId ?? "") || counts.get(driver.memberId ?? "") || 0;
}

/** Distance as the crow flies, between two places in degrees. */
export function haversineKm(fromLat: number, fromLng: number, toLat: number, toLng: number): number {
  const from = { latitude: fromLat, longitude: fromLng };
  return greatCircleMeters(from, { latitude: toLat, longitude: toLng }) / 1000;
}

export function estimateDriveMinutes(km: number | null | undefined, kmPerHour = 25): number | null {
  if (km === null || km === undefined || !Number.isFinite(km) || !(kmPerHour > 0)) return null;
  return Math.max(1, Math.round((km / kmPerHour) * 60));
}

/** "7.2 km", as the reader's language writes it. */
export function formatLocalDistance(km: number, locale: string): string {
  const [value, unit, maximumFractionDigits] = km < 1 ? [km * 1000, "meter", 0] : [km, "kilometer", 1];
  return new Intl.NumberFormat(locale, { style: "unit", unit: String(unit), maximumFractionDigits }).format(value);
}

export function formatDistance(km: number): string {
  return km < 1 ? `${Math.round(km * 1000)}m` : `${km.toFixed(1)}km`;
}
