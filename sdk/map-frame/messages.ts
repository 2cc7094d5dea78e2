/*
 * Defines the messages that the dashboard and the map frame exchange, as strict schemas from which
 * the types are inferred. Small schemas for ids, circles, markers and positions build up the
 * payloads; a shared envelope of channel, version and source is spread into the messages. Two
 * unions, one for each direction, choose the schema by `type`. The guards run these schemas on
 * unknown values, while createDesktopMapRenderMessage only wraps a payload that the compiler has
 * typed.
 */
import { z } from "zod";
import { mapPositionSchema } from "./positions";

export const DESKTOP_MAP_CHANNEL = "trovela.desktop-map";
export const DESKTOP_MAP_VERSION = 1;
/**
 * The order matters: capabilitiesSchema compares the joined names, so moving one changes which
 * ready message is accepted.
 */
export const DESKTOP_MAP_CAPABILITIES = ["markers", "route", "viewport", "pin"] as const;
export const DESKTOP_MAP_MAX_MARKERS = 500;
export const DESKTOP_MAP_MAX_ROUTE_POINTS = 10_000;
export const DESKTOP_MAP_MAX_ID_LENGTH = 160;
export const DESKTOP_MAP_MAX_ERROR_MESSAGE_LENGTH = 500;

/**
 * The first character must be a letter or a digit, which also rules out the empty id; "m1" and
 * "a:b-2" pass, ":a" does not.
 */
const idSchema = z
  .string()
  .max(DESKTOP_MAP_MAX_ID_LENGTH)
  .regex(/^[A-Za-z0-9][A-Za-z0-9._:-]*$/);

/**
 * Strict, so an unknown key makes the whole message invalid. Numbers in labels start at 1 without
 * leading zeros and have at most four digits: "R12·3" passes, "01" and "R1·" do not. Colours are
 * six hex digits or hsl with blanks, and font sizes run from 8px to 24px.
 */
const circleSchema = z.strictObject({
  /** Empty, a stop's number, or a route's tag and the stop's number: "R2·14". */
  label: z.string().regex(/^(?:(?:R[1-9]\d{0,3}·)?[1-9]\d{0,3})?$/),
  bgColor: z.string().regex(/^(?:#[0-9A-Fa-f]{6}|hsl\(\d{1,3}(?:\.\d)? \d{1,3}% \d{1,3}%\))$/),
  size: z.int().min(8).max(64).optional(),
  fontSize: z
    .string()
    .regex(/^(?:[89]|1\d|2[0-4])px$/)
    .optional(),
});

const markerSchema = z.strictObject({
  id: idSchema,
  position: mapPositionSchema,
  kind: z.enum(["pickup", "dropoff", "stop", "driver", "vehicle"]).optional(),
  circle: circleSchema.optional(),
});

/**
 * All fields are optional, so an empty object is a valid state to show.
 */
const renderPayloadSchema = z.strictObject({
  center: mapPositionSchema.optional(),
  zoom: z.number().min(1).max(22).optional(),
  markers: z.array(markerSchema).max(DESKTOP_MAP_MAX_MARKERS).optional(),
  routePath: z.array(mapPositionSchema).max(DESKTOP_MAP_MAX_ROUTE_POINTS).optional(),
  fitToContent: z.boolean().optional(),
  /** The point that the user is placing. */
  pin: z.strictObject({ id: idSchema, position: mapPositionSchema }).optional(),
});

const errorSchema = z.strictObject({
  code: z.enum(["invalid_message", "maps_unavailable", "render_failed"]),
  message: z.string().min(1).max(DESKTOP_MAP_MAX_ERROR_MESSAGE_LENGTH),
});

/**
 * Accepts exactly two lists, with or without "pin" at the end. "pin,markers,route,viewport" holds
 * the same names but is refused for its order.
 */
const capabilitiesSchema = z
  .array(z.enum(DESKTOP_MAP_CAPABILITIES))
  .refine((names) => ["markers,route,viewport", DESKTOP_MAP_CAPABILITIES.join()].includes(names.join()));

/**
 * The literals make a message of another channel or version fail before its payload can count.
 */
const envelope = { channel: z.literal(DESKTOP_MAP_CHANNEL), version: z.literal(DESKTOP_MAP_VERSION) };
/**
 * `source` keeps the directions apart: a host message does not pass as one from the frame.
 */
const fromHost = { ...envelope, source: z.literal("host"), requestId: idSchema.optional() };
const fromFrame = { ...envelope, source: z.literal("frame") };
/**
 * For the frame messages that can answer a request, "map.rendered" and "map.error". The others are
 * built on fromFrame, where a requestId is an unknown key and refused.
 */
const answer = { ...fromFrame, requestId: idSchema.optional() };

const hostMessageSchema = z.discriminatedUnion("type", [
  z.strictObject({ ...fromHost, type: z.literal("map.render"), payload: renderPayloadSchema }),
  z.strictObject({ ...fromHost, type: z.literal("map.clear") }),
]);

const frameMessageSchema = z.discriminatedUnion("type", [
  z.strictObject({
    ...fromFrame,
    type: z.literal("map.ready"),
    payload: z.strictObject({ capabilities: capabilitiesSchema }),
  }),
  z.strictObject({ ...answer, type: z.literal("map.rendered") }),
  z.strictObject({
    ...fromFrame,
    type: z.literal("map.marker-selected"),
    payload: z.strictObject({ markerId: idSchema }),
  }),
  z.strictObject({
    ...fromFrame,
    type: z.literal("map.background-selected"),
    payload: z.strictObject({ position: mapPositionSchema }),
  }),
  z.strictObject({
    ...fromFrame,
    type: z.literal("map.pin-moved"),
    payload: z.strictObject({ pinId: idSchema, position: mapPositionSchema }),
  }),
  z.strictObject({ ...answer, type: z.literal("map.error"), payload: errorSchema }),
]);

/** What the dashboard tells the map frame: each time the whole state that is to be shown. */
export type DesktopMapHostMessage = z.infer<typeof hostMessageSchema>;
/** What the map frame tells the dashboard. */
export type DesktopMapFrameMessage = z.infer<typeof frameMessageSchema>;
export type DesktopMapMessage = DesktopMapHostMessage | DesktopMapFrameMessage;

export type DesktopMapRenderPayload = z.infer<typeof renderPayloadSchema>;
export type DesktopMapMarker = z.infer<typeof markerSchema>;
/**
 * NonNullable takes away the undefined that the optional field brings along.
 */
export type DesktopMapMarkerKind = NonNullable<DesktopMapMarker["kind"]>;
export type DesktopMapMarkerCircle = z.infer<typeof circleSchema>;
export type DesktopMapPin = NonNullable<DesktopMapRenderPayload["pin"]>;
export type DesktopMapCapability = (typeof DESKTOP_MAP_CAPABILITIES)[number];
export type DesktopMapError = z.infer<typeof errorSchema>;
export type DesktopMapErrorCode = DesktopMapError["code"];

export const isDesktopMapId = (value: unknown): value is string => idSchema.safeParse(value).success;

/**
 * Tells whether the value fits and drops the details of a failure; the caller goes on with its own
 * object.
 */
export const isDesktopMapHostMessage = (value: unknown): value is DesktopMapHostMessage =>
  hostMessageSchema.safeParse(value).success;

export const isDesktopMapFrameMessage = (value: unknown): value is DesktopMapFrameMessage =>
  frameMessageSchema.safeParse(value).success;

/**
 * Does not check limits at run time: 501 markers are wrapped all the same, and
 * isDesktopMapHostMessage then refuses them.
 */
export function createDesktopMapRenderMessage(
  payload: DesktopMapRenderPayload,
  requestId?: string,
): Extract<DesktopMapHostMessage, { type: "map.render" }> {
  // Without a requestId the key is left out, not set to undefined.
  return {
    channel: DESKTOP_MAP_CHANNEL,
    version: DESKTOP_MAP_VERSION,
    source: "host",
    type: "map.render",
    ...(requestId === undefined ? {} : { requestId }),
    payload,
  };
}
