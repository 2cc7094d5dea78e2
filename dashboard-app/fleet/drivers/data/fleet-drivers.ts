/*
 * Fetches a fleet's drivers from the dashboard API and names the schema that each answer must fit.
 * One driver schema serves both the whole list and the request for a single driver, and the
 * exported types are derived from it, so a change to the schema changes the types as well. The
 * list is cached under a key that holds the organization, and code that patches the cached drivers
 * has to build the same key.
 */
import { queryOptions } from "@tanstack/react-query";
import * as z from "zod/mini";
import { encodePathSegment, QUERY_STALE_TIMES, requestDashboardJson } from "#app/runtime";

const text = z.nullish(z.string());

/**
 * One driver who does not fit makes the whole list invalid. A heading of 359.9 passes, for
 * instance, while 360 is refused.
 */
const fleetDriverSchema = z.object({
  id: z.string(),
  memberId: z.string(),
  /** Reports of the driver's app name him by this id. */
  userId: z.string(),
  name: z.string(),
  email: z.nullable(z.string()),
  phone: z.nullable(z.string()),
  profilePhotoUrl: text,
  status: z.enum(["online", "busy", "pending", "offline"]),
  lastSeenAt: z.nullable(z.string()),
  serverReceivedAt: text,
  statusChangedAt: text,
  location: z.nullable(z.object({ latitude: z.number(), longitude: z.number() })),
  locationRedacted: z.optional(z.boolean()),
  locationRedactionReason: z.optional(z.string()),
  headingDegrees: z.optional(z.number().check(z.gte(0), z.lt(360))),
  offlineReason: z.optional(
    z.enum(["none", "driver_requested", "missed_offers", "fleet_forced", "platform_forced", "unknown"]),
  ),
  presenceHealth: z.optional(z.enum(["unknown", "fresh", "stale"])),
});

const fleetDriverListSchema = z.object({ drivers: z.array(fleetDriverSchema), success: z.literal(true) });
const fleetDriverAnswerSchema = z.object({ driver: fleetDriverSchema, success: z.literal(true) });

/** Somebody who drives for a fleet, as his app has last reported. */
export type FleetDriver = z.output<typeof fleetDriverSchema>;
export type FleetDriverList = z.output<typeof fleetDriverListSchema>;

/** The platform answers for the active organization; the id ties the answer to whoever asked. */
export async function listFleetDrivers(organizationId: string, signal?: AbortSignal): Promise<FleetDriverList> {
  // The id is checked here but not sent, so another id gives another cache entry and not another
  // fleet.
  if (!organizationId.trim()) throw new Error("An organization identifier is required");
  return requestDashboardJson({
    method: "GET",
    path: "/api/fleet/drivers",
    responseSchema: fleetDriverListSchema,
    signal,
  });
}

export async function getFleetDriver(userId: string, signal?: AbortSignal): Promise<FleetDriver> {
  const { driver } = await requestDashboardJson({
    method: "GET",
    path: `/api/fleet/drivers/by-id/${encodePathSegment(userId, "driver identifier")}`,
    responseSchema: fleetDriverAnswerSchema,
    signal,
  });
  return driver;
}

/**
 * Undefined, null and an empty id all give the same key, `["fleet-drivers", null]`.
 */
export const fleetDriversQueryKey = (organizationId: string | null | undefined) =>
  ["fleet-drivers", organizationId || null] as const;

export const fleetDriversQueryOptions = (organizationId: string | null | undefined) =>
  queryOptions({
    queryKey: fleetDriversQueryKey(organizationId),
    // The empty fallback satisfies the type. `enabled` keeps the query from starting without an
    // organization, and a refetch by hand would end in the error of `listFleetDrivers`.
    queryFn: ({ signal }) => listFleetDrivers(organizationId ?? "", signal),
    enabled: Boolean(organizationId),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
  });

/**
 * Hands out the array of the list itself, not a copy, so callers must not sort or change it in
 * place.
 */
export const selectFleetDrivers = ({ drivers }: FleetDriverList): FleetDriver[] => drivers;
