/*
 * Reads single switches from the installed config; before it is installed, facility operations
 * count as off, while the other two throw.
 */
import { getDashboardRuntimeConfig, isDashboardRuntimeConfigured } from "./dashboard-runtime-config";

export function isFacilityOperationsEnabled(): boolean {
  return isDashboardRuntimeConfigured() && getDashboardRuntimeConfig().facilityOperationsEnabled;
}

export function isFleetCalendarEnabled(): boolean {
  return getDashboardRuntimeConfig().fleetCalendarEnabled;
}

export function isFleetTelematicsEnabled(): boolean {
  return getDashboardRuntimeConfig().fleetTelematicsEnabled;
}
