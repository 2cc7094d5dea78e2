/*
 * Lists the drivers of a fleet, or finds one, with contact details, presence and position. A
 * driver is a member row whose roles include driver, joined to its user row and to the state last
 * stored under that user's id. Either part of the state may be missing, so describeDriver turns
 * gaps into null or a neutral word. Both routes build on driversOf, which gives a single driver
 * the same shape as in the list.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { normalizeRoleList } from "#auth-config";
import { DataFreshness, DriverRestrictionCause, type DriverState } from "#sdk/gen/dispatch/v1/dispatch_pb";
import type { Row } from "../auth/auth-tables";
import type { Backend } from "../backend";
import { memberWith, notFound, type RestRoute, route } from "./rest-route";

/** The people who drive for a fleet, and where they are. */
export function fleetDriverRoutes(backend: Backend): RestRoute[] {
  const { accounts, store } = backend;

  // A member whose user row is missing is left out, since flatMap drops the empty array. Role
  // lists are normalized first, so somebody with several roles still counts as a driver.
  const driversOf = (organizationId: string) =>
    accounts.member
      .filter((row) => row.organizationId === organizationId && normalizeRoleList(row.role).includes("driver"))
      .flatMap((member) => {
        const user = accounts.user.find((row) => row.id === member.userId);
        return user ? describeDriver(member, user, store.driverStates.get(String(user.id))) : [];
      });

  return [
    route("GET", "/api/fleet/drivers", (request) => {
      const { organizationId } = memberWith(request, "fleetControl");
      return { drivers: driversOf(organizationId), success: true };
    }),
    route("GET", "/api/fleet/drivers/by-id/{id}", (request) => {
      const { organizationId } = memberWith(request, "fleetControl");
      // Searching only the fleet's own drivers makes a foreign driver and an unknown id look the
      // same: both give 404.
      const driver = driversOf(organizationId).find(({ userId }) => userId === request.params.id);
      if (!driver) throw notFound("driver");
      return { driver, success: true };
    }),
  ];
}

/**
 * Keyed by the enum, so that clients get words instead of numbers. No state at all is treated as
 * UNSPECIFIED and reads "none".
 */
const OFFLINE_REASONS = {
  [DriverRestrictionCause.UNSPECIFIED]: "none",
  [DriverRestrictionCause.DRIVER_REQUESTED]: "driver_requested",
  [DriverRestrictionCause.MISSED_OFFERS]: "missed_offers",
  [DriverRestrictionCause.FLEET_FORCED]: "fleet_forced",
  [DriverRestrictionCause.PLATFORM_FORCED]: "platform_forced",
};

const HEALTH = {
  [DataFreshness.UNSPECIFIED]: "unknown",
  [DataFreshness.FRESH]: "fresh",
  [DataFreshness.STALE]: "stale",
};

function describeDriver(member: Row, user: Row, state: DriverState | undefined) {
  // A timestamp that was never set becomes null rather than the start of 1970.
  const time = (timestamp: DriverState["lastSeenAt"]) => (timestamp ? timestampDate(timestamp).toISOString() : null);
  // The empty object lets this work without a state. Coordinates are passed on only if they exist
  // and are not redacted; locationRedacted tells the client which of the two made them null.
  const { location } = state ?? {};
  return {
    id: String(user.id),
    userId: String(user.id),
    memberId: String(member.id),
    name: String(user.name),
    email: user.email,
    phone: user.phoneNumber ?? null,
    profilePhotoUrl: user.image ?? null,
    status: statusOf(state),
    statusChangedAt: time(state?.statusChangedAt),
    lastSeenAt: time(state?.lastSeenAt),
    serverReceivedAt: time(state?.serverReceivedAt),
    location:
      location && !state?.locationRedacted ? { latitude: location.latitude, longitude: location.longitude } : null,
    locationRedacted: state?.locationRedacted ?? false,
    headingDegrees: state?.headingDegrees,
    offlineReason: OFFLINE_REASONS[state?.offlineReason ?? DriverRestrictionCause.UNSPECIFIED],
    presenceHealth: HEALTH[state?.presenceHealth ?? DataFreshness.UNSPECIFIED],
  };
}

/** A driver who has never opened his app is still pending. */
function statusOf(state: DriverState | undefined): "online" | "busy" | "pending" | "offline" {
  if (!state) return "pending";
  // Only these two words pass through unchanged; whatever else a stored state says counts as
  // online.
  if (state.status === "busy" || state.status === "offline") return state.status;
  return "online";
}
