import { z } from "zod";
import { dateTimeField } from "./fields";

const languageField = z
  .string()
  .min(2)
  .max(35)
  .regex(/^[A-Za-z0-9]+(?:-[A-Za-z0-9]+)*$/);
const countryCodeField = z.string().regex(/^[A-Za-z]{2}$/);
const sessionTokenField = z.string().min(1).max(256);
const placeIdField = z.string().min(1).max(512);
const waypointIdField = z.string().min(1).max(256);

const point = { lat: z.number().min(-90).max(90), lng: z.number().min(-180).max(180) };
const timeWindow = z
  .strictObject({
    type: z.enum(["hard", "soft"]),
    start: dateTimeField.optional(),
    end: dateTimeField.optional(),
  })
  .optional();

/** Asks for places while somebody types. */
export const mapAutocompleteSchema = z.strictObject({
  input: z.string().max(256),
  // An empty list searches worldwide.
  country: z.union([countryCodeField, z.array(countryCodeField).max(5)]).optional(),
  language: languageField.optional(),
  region: countryCodeField.optional(),
  sessionToken: sessionTokenField.optional(),
  locationBias: z.strictObject(point).optional(),
  types: z.enum(["all", "geocode", "regions"]).optional(),
});

export const mapPlaceDetailsSchema = z.strictObject({
  placeId: placeIdField,
  language: languageField.optional(),
  sessionToken: sessionTokenField.optional(),
});

/** Asks for the coordinates of an address, or for the address at a point. */
export const geocodeSchema = z.discriminatedUnion("kind", [
  z.strictObject({
    kind: z.literal("address"),
    // Two letters are enough for a town: "Au".
    address: z.string().min(2).max(1024),
    country: countryCodeField.optional(),
    language: languageField.optional(),
    region: countryCodeField.optional(),
  }),
  z.strictObject({ kind: z.literal("coordinates"), ...point, language: languageField.optional() }),
]);

export const mapPlaceIdRefreshSchema = z.strictObject({ placeId: placeIdField });

/** Asks for the quickest order of the stops between pickup and drop-off. */
export const mapRouteOptimizationSchema = z.strictObject({
  pickup: z.strictObject(point),
  dropoff: z.strictObject({ ...point, timeWindow }).optional(),
  mode: z.enum(["driving", "walking"]),
  openEnd: z.boolean().optional(),
  plannedDepartureTime: dateTimeField.optional(),
  waypoints: z
    .array(
      z.strictObject({ id: waypointIdField, ...point, activity: z.enum(["load", "unload"]).optional(), timeWindow }),
    )
    .max(32),
  /** Pairs of stops of which the first must come earlier. */
  dependencies: z
    .array(z.strictObject({ before: waypointIdField, after: waypointIdField }))
    .max(1024)
    .optional(),
});

export type MapAutocompleteRequest = z.infer<typeof mapAutocompleteSchema>;
export type MapPlaceDetailsRequest = z.infer<typeof mapPlaceDetailsSchema>;
export type GeocodeRequest = z.infer<typeof geocodeSchema>;
export type MapRouteOptimizationRequest = z.infer<typeof mapRouteOptimizationSchema>;
