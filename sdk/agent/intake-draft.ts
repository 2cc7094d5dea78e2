/*
 * Zod schemas for order drafts and for what the user changes in them. A draft joins its source,
 * the texts read from it, further stops, places, time windows, doubts and possible duplicates; a
 * result bundles up to 25 drafts. An edit points back to its draft by draftId and to points of the
 * route by index. The limits for stops and route points are shared, so that drafts and edits stay
 * within the same range.
 */
import { z } from "zod";

/** Orders that the agent has read out of e-mails, spreadsheets, documents or chats. Nothing is created by them yet. */
export const INTAKE_TIME_ZONE = "Europe/Berlin";
/**
 * The one window type that passes; any other number fails the window.
 */
const HARD_WINDOW = 1;
const MAX_STOPS = 20;
/**
 * The further stops plus pickup and dropoff: 20 + 2 = 22 points.
 */
const MAX_ROUTE_POINTS = MAX_STOPS + 2;

/**
 * Blanks at the ends go before the length is measured. An empty text passes, so a detail that was
 * not found is "", while a missing key fails unless the field has a default.
 */
const trimmed = z.string().trim().max(1000);
/**
 * Free text as it was read, neither trimmed nor checked as a date or time. Only the windows below
 * ask for a fixed form.
 */
const moment = z.string().max(100);

/**
 * Fields with a default may be left out and come back as "". The others must be there, even if
 * empty.
 */
const intakeDraftFieldsSchema = z.strictObject({
  reference: trimmed,
  pickupAddress: trimmed,
  dropoffAddress: trimmed,
  pickupDate: moment,
  pickupTime: moment,
  pickupTimeEnd: moment.default(""),
  dropoffDate: moment.default(""),
  dropoffTime: moment.default(""),
  dropoffTimeEnd: moment.default(""),
  customerName: trimmed,
  customerEmail: trimmed,
  customerPhone: trimmed,
  pickupContactName: trimmed,
  pickupContactPhone: trimmed,
  pickupContactEmail: trimmed,
  pickupDetails: trimmed,
  dropoffContactName: trimmed,
  dropoffContactPhone: trimmed,
  dropoffContactEmail: trimmed,
  dropoffDetails: trimmed,
  shipment: trimmed,
  vehicle: trimmed.default(""),
  notes: z.string().trim().max(3000),
});

/**
 * conversationId, row and sheet must be given, as null where they don't apply; lastRow is left out
 * instead.
 */
const intakeSourceSchema = z.strictObject({
  id: z.string().min(1).max(300),
  kind: z.enum(["email", "spreadsheet", "document", "chat"]),
  label: z.string().max(250),
  conversationId: z.uuid().nullable(),
  row: z.int().positive().nullable(),
  lastRow: z.int().positive().optional(),
  sheet: z.string().max(100).nullable(),
  excerpt: z.string().max(6000),
});

const intakeStopSchema = z.strictObject({
  address: trimmed,
  contactName: trimmed,
  contactPhone: trimmed,
  contactEmail: trimmed,
  details: trimmed,
  date: moment.default(""),
  time: moment.default(""),
  timeEnd: moment.default(""),
});

const intakePlaceSchema = z.strictObject({
  address: z.string().min(1).max(300),
  latitude: z.number().min(-90).max(90),
  longitude: z.number().min(-180).max(180),
  match: z.enum(["exact", "suggested"]),
});

/**
 * Local time to the minute, without seconds or offset; the zone stands beside it in the window.
 * "2030-05-01T23:59" passes, "2030-05-01T24:00" does not.
 */
const localDateTime = z.string().regex(/^\d{4}-\d{2}-\d{2}T(?:[01]\d|2[0-3]):[0-5]\d$/);

/**
 * Either end may be missing, which leaves the window open on that side.
 */
export const intakeWindowSchema = z.strictObject({
  start: localDateTime.optional(),
  end: localDateTime.optional(),
  timeZone: z.literal(INTAKE_TIME_ZONE),
  windowType: z.literal(HARD_WINDOW),
});

export const INTAKE_ISSUES = [
  "pickupAddress",
  "dropoffAddress",
  "stopAddress",
  "pickupDate",
  "pickupTime",
  "customerContact",
  "invalidDate",
  "invalidTime",
  "invalidEmail",
  "pastDate",
  "sameAddress",
  "formulaValues",
  "sourceNeedsReview",
  "stopsOmitted",
  "invalidTimeWindow",
] as const;

/**
 * Unlike an issue, an entry with one of these names also says which stop it concerns, or null.
 */
const uncertainFields = [
  "pickupAddress",
  "dropoffAddress",
  "dropoffTime",
  "stopAddress",
  "stopTime",
  "customer",
  "schedule",
  "shipment",
  "reference",
] as const;

/**
 * places and arrivals hold up to 22 entries, and null keeps the position of a point that has none.
 * The stop of an uncertain field runs from 0 to 19, which matches the 20 further stops. Duplicates
 * and issues have no default and must be given, if only as empty lists.
 */
export const intakeDraftSchema = z.strictObject({
  /** Also the intent under which the order is created, so that it is created once. */
  id: z.uuid(),
  source: intakeSourceSchema,
  fields: intakeDraftFieldsSchema,
  additionalStops: z.array(intakeStopSchema).max(MAX_STOPS),
  issues: z.array(z.enum(INTAKE_ISSUES)),
  vehicleTypeId: z.string().min(1).max(100).nullable().default(null),
  places: z.array(intakePlaceSchema.nullable()).max(MAX_ROUTE_POINTS).default([]),
  arrivals: z.array(intakeWindowSchema.nullable()).max(MAX_ROUTE_POINTS).default([]),
  uncertain: z
    .array(z.strictObject({ field: z.enum(uncertainFields), stop: z.int().min(0).max(19).nullable() }))
    .max(40)
    .default([]),
  duplicates: z
    .array(
      z.strictObject({
        kind: z.enum(["draft", "order"]),
        id: z.string().min(1).max(300),
        reason: z.enum(["reference", "route_date"]),
      }),
    )
    .max(20),
});

/**
 * The literal 0 makes a result that reports created orders fail.
 */
export const intakeDraftsResultSchema = z.strictObject({
  drafts: z.array(intakeDraftSchema).max(25),
  existingOrdersChecked: z.int().min(0),
  duplicateCheckComplete: z.boolean(),
  ordersCreated: z.literal(0),
  vehicleTypes: z.array(z.strictObject({ id: z.string().min(1).max(100), name: z.string().min(1).max(200) })).max(50),
});

/** The highest price that can be agreed on for a draft. */
export const INTAKE_MAX_PRICE_CENTS = 10_000_000;

/**
 * Counts from 0, so with 22 points the last index is 21.
 */
const routePoint = z
  .int()
  .min(0)
  .max(MAX_ROUTE_POINTS - 1);

/** What the user has put right in a draft; it travels with his next message. */
export const intakeDraftEditSchema = z.strictObject({
  draftId: z.uuid(),
  windows: z
    .array(z.strictObject({ index: routePoint, window: intakeWindowSchema.nullable() }))
    .max(MAX_ROUTE_POINTS)
    .default([]),
  vehicleTypeId: z.string().min(1).max(100).optional(),
  customer: z.strictObject({ name: trimmed, email: trimmed, phone: trimmed }).optional(),
  takenPlaces: z.array(routePoint).max(MAX_ROUTE_POINTS).default([]),
  pricing: z
    .discriminatedUnion("kind", [
      z.strictObject({ kind: z.literal("agreed_price"), agreedPriceCents: z.int().min(0).max(INTAKE_MAX_PRICE_CENTS) }),
      z.strictObject({ kind: z.literal("no_price") }),
    ])
    .optional(),
});

/**
 * The types describe parsed values: fields with a default are always present in them, though the
 * input may omit them.
 */
export type IntakeWindow = z.output<typeof intakeWindowSchema>;
export type IntakeDraft = z.output<typeof intakeDraftSchema>;
export type IntakeDraftsResult = z.output<typeof intakeDraftsResultSchema>;
export type IntakeDraftEdit = z.output<typeof intakeDraftEditSchema>;
