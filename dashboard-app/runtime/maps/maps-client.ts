/*
 * Calls the platform's map routes and checks what comes back. `mapsCall` turns a path and two
 * schemas into a typed function, and all requests here go through it to `requestDashboardJson`.
 * The answer schemas are loose: they keep unknown fields and let many known ones be absent, so
 * callers must look at status and fields before using them. `optimizeRouteOrder` adds a check that
 * no answer schema can make alone, because it needs the stops that were sent.
 */
import { z } from "zod";
import {
  type GeocodeRequest,
  geocodeSchema,
  type MapAutocompleteRequest,
  type MapPlaceDetailsRequest,
  type MapRouteOptimizationRequest,
  mapAutocompleteSchema,
  mapPlaceDetailsSchema,
  mapPlaceIdRefreshSchema,
  mapRouteOptimizationSchema,
} from "#sdk/forms";
import { requestDashboardJson } from "../network/dashboard-json";

/** The code of the error when the platform can't order stops at the moment. */
export const ROUTE_OPTIMIZATION_SOLVER_UNAVAILABLE = "route_optimization_solver_unavailable";

const text = z.string().nullish();
/**
 * Even a present `geometry` may come without a location, or with `lat` and `lng` null, so
 * coordinates need a check before use.
 */
const placeRecordSchema = z.looseObject({
  address_components: z
    .array(z.looseObject({ long_name: z.string(), short_name: z.string(), types: z.array(z.string()) }))
    .nullish(),
  formatted_address: text,
  geometry: z
    .looseObject({ location: z.looseObject({ lat: z.number().nullish(), lng: z.number().nullish() }).nullish() })
    .nullish(),
  place_id: text,
  types: z.array(z.string()).nullish(),
});

/**
 * An entry may lack its `place_id` or description, and the list itself may be missing, but null in
 * any of these fails the check.
 */
const autocompleteAnswerSchema = z.looseObject({
  predictions: z
    .array(
      z.looseObject({
        description: z.string().optional(),
        place_id: z.string().optional(),
        structured_formatting: z
          .looseObject({ main_text: z.string().optional(), secondary_text: z.string().optional() })
          .optional(),
      }),
    )
    .optional(),
});

/**
 * `status` is free text, so a place that wasn't found doesn't throw here; `AddressAutocomplete`
 * goes on only with "OK" and a `result`.
 */
const placeDetailsAnswerSchema = z.looseObject({
  result: placeRecordSchema.optional(),
  status: z.string().optional(),
});

/**
 * A place may come as `result` or in `results`, so readers have to consider both; `MapContainer`
 * takes the first of the list before the single one.
 */
const geocodeAnswerSchema = z.looseObject({
  error_message: z.string().optional(),
  result: placeRecordSchema.nullish(),
  results: z.array(placeRecordSchema).optional(),
  status: z.string().optional(),
});

/**
 * Zero and a missing amount are fine; a negative one makes the whole answer invalid.
 */
const amount = z.number().min(0).optional();
/**
 * `status` selects the shape, so code that has ruled out "INFEASIBLE" can count on
 * `waypoint_order`. A status other than these two is rejected.
 */
const routeOrderAnswerSchema = z.discriminatedUnion("status", [
  z.looseObject({
    status: z.literal("OK"),
    waypoint_order: z.array(z.int().min(0)),
    departure_time: z.iso.datetime({ offset: true }).optional(),
    route_distance_meters: amount,
    route_duration_seconds: amount,
    baseline_distance_meters: amount,
    baseline_duration_seconds: amount,
  }),
  z.looseObject({
    status: z.literal("INFEASIBLE"),
    dropoff_unreachable: z.boolean(),
    unreachable_waypoint_ids: z.array(z.string()),
  }),
]);

export type PlaceRecord = z.output<typeof placeRecordSchema>;
export type PlaceAutocompleteAnswer = z.output<typeof autocompleteAnswerSchema>;
export type PlaceDetailsAnswer = z.output<typeof placeDetailsAnswerSchema>;
export type GeocodeAnswer = z.output<typeof geocodeAnswerSchema>;
export type RouteOrderAnswer = z.output<typeof routeOrderAnswerSchema>;

/** A call to one of the platform's routes for maps, checked on the way out and on the way in. */
const mapsCall =
  <Body, Answer>(path: string, requestSchema: z.ZodType<Body>, responseSchema: z.ZodType<Answer>) =>
  (body: Body, signal?: AbortSignal): Promise<Answer> =>
    requestDashboardJson({ method: "POST", path: `/api/maps/${path}`, body, requestSchema, responseSchema, signal });

/** Places that fit what somebody has typed so far. */
export const requestPlaceAutocomplete = mapsCall<MapAutocompleteRequest, PlaceAutocompleteAnswer>(
  "autocomplete",
  mapAutocompleteSchema,
  autocompleteAnswerSchema,
);

export const requestPlaceDetails = mapsCall<MapPlaceDetailsRequest, PlaceDetailsAnswer>(
  "place-details",
  mapPlaceDetailsSchema,
  placeDetailsAnswerSchema,
);

/** The place of an address, or the address at a place. */
export const requestGeocode = mapsCall<GeocodeRequest, GeocodeAnswer>("geocode", geocodeSchema, geocodeAnswerSchema);

/**
 * `min(1)` rejects an empty id, so `refreshPlaceId` fails instead of handing one on.
 */
const requestFreshPlaceId = mapsCall(
  "place-id-refresh",
  mapPlaceIdRefreshSchema,
  z.looseObject({ placeId: z.string().min(1) }),
);

/** The id that a place has now; the maps service replaces old ones. */
export async function refreshPlaceId(body: { placeId: string }, signal?: AbortSignal): Promise<string> {
  return (await requestFreshPlaceId(body, signal)).placeId;
}

/**
 * Kept inside this module because its order is not yet compared with the stops;
 * `optimizeRouteOrder` does that for callers.
 */
const requestRouteOrder = mapsCall<MapRouteOptimizationRequest, RouteOrderAnswer>(
  "directions/optimize",
  mapRouteOptimizationSchema,
  routeOrderAnswerSchema,
);

/** The best order of a route's stops, or why there is none. */
export async function optimizeRouteOrder(
  body: MapRouteOptimizationRequest,
  signal?: AbortSignal,
): Promise<RouteOrderAnswer> {
  const answer = await requestRouteOrder(body, signal);
  // This answer carries no order to check, and its reasons are passed on for the caller to show or
  // handle.
  if (answer.status === "INFEASIBLE") return answer;
  const { length } = body.waypoints;
  const { waypoint_order: order } = answer;
  // The order must name each stop exactly once. The schema has already ruled out fractions and
  // negatives, so length, distinctness and the upper bound are enough: for three stops [2, 0, 1]
  // passes, [0, 2, 2] fails as a repeat and [1, 2, 3] as out of range. Without this, reordering by
  // these indexes could lose or double a stop.
  const isWhole = order.length === length && new Set(order).size === length && order.every((index) => index < length);
  if (!isWhole) throw new Error("Route optimization returned an invalid waypoint order");
  return answer;
}
