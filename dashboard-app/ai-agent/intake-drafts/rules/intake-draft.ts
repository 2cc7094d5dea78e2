import { z } from "zod";
import { DISPLAY_TIME_ZONE } from "#app/runtime";
import { TimeWindowType } from "#sdk/gen/orders/v1/order_pb";

/** Orders are planned by the clocks of this zone, wherever the user sits. */
export const INTAKE_TIME_ZONE = DISPLAY_TIME_ZONE;

const MAX_STOPS = 20;
const MAX_POINTS = MAX_STOPS + 2;
const MAX_DRAFTS = 25;

const typed = (limit = 1000) => z.string().trim().max(limit);
const asRead = z.string().max(100);
const perhapsRead = asRead.default("");
const address = z.string().min(1).max(300);
const pointIndex = z
  .int()
  .min(0)
  .max(MAX_POINTS - 1);

/** An order as it was read from a text. What the text lacks is empty. */
export const intakeDraftFieldsSchema = z.strictObject({
  reference: typed(),
  pickupAddress: typed(),
  dropoffAddress: typed(),
  pickupDate: asRead,
  pickupTime: asRead,
  pickupTimeEnd: perhapsRead,
  dropoffDate: perhapsRead,
  dropoffTime: perhapsRead,
  dropoffTimeEnd: perhapsRead,
  customerName: typed(),
  customerEmail: typed(),
  customerPhone: typed(),
  pickupContactName: typed(),
  pickupContactPhone: typed(),
  pickupContactEmail: typed(),
  pickupDetails: typed(),
  dropoffContactName: typed(),
  dropoffContactPhone: typed(),
  dropoffContactEmail: typed(),
  dropoffDetails: typed(),
  shipment: typed(),
  vehicle: typed().default(""),
  notes: typed(3000),
});
export type IntakeDraftFields = z.infer<typeof intakeDraftFieldsSchema>;

const intakeSourceSchema = z.strictObject({
  id: address,
  kind: z.enum(["email", "spreadsheet", "document", "chat"]),
  label: z.string().max(250),
  conversationId: z.uuid().nullable(),
  row: z.int().positive().nullable(),
  lastRow: z.int().positive().optional(),
  sheet: z.string().max(100).nullable(),
  excerpt: z.string().max(6000),
});
/** Where a draft was read. */
export type IntakeSource = z.infer<typeof intakeSourceSchema>;

const intakeStopSchema = z.strictObject({
  address: typed(),
  contactName: typed(),
  contactPhone: typed(),
  contactEmail: typed(),
  details: typed(),
  date: perhapsRead,
  time: perhapsRead,
  timeEnd: perhapsRead,
});
/** A stop between pickup and drop-off. */
export type IntakeStop = z.infer<typeof intakeStopSchema>;

const intakePlaceSchema = z.strictObject({
  address,
  latitude: z.number().min(-90).max(90),
  longitude: z.number().min(-180).max(180),
  /** A suggestion counts once the user has taken it. */
  match: z.enum(["exact", "suggested"]),
});
export type IntakePlace = z.infer<typeof intakePlaceSchema>;

const localDateTime = z.string().regex(/^\d{4}-\d{2}-\d{2}T(?:[01]\d|2[0-3]):[0-5]\d$/);
const intakeWindowSchema = z.strictObject({
  start: localDateTime.optional(),
  end: localDateTime.optional(),
  timeZone: z.literal(INTAKE_TIME_ZONE),
  windowType: z.literal(TimeWindowType.HARD),
});
/** When a point of the route is served. The same start and end mean a point in time. */
export type IntakeWindow = z.infer<typeof intakeWindowSchema>;

/** What keeps a draft from being an order, or should be looked at first. */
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
export type IntakeIssue = (typeof INTAKE_ISSUES)[number];

/** Only the reader of the source can tell of these, so no edit takes them away. */
export const SOURCE_INTAKE_ISSUES: readonly IntakeIssue[] = ["formulaValues", "sourceNeedsReview", "stopsOmitted"];

const intakeUncertaintySchema = z.strictObject({
  field: z.enum([
    "pickupAddress",
    "dropoffAddress",
    "dropoffTime",
    "stopAddress",
    "stopTime",
    "customer",
    "schedule",
    "shipment",
    "reference",
  ]),
  /** Which of the stops in between. */
  stop: z
    .int()
    .min(0)
    .max(MAX_STOPS - 1)
    .nullable(),
});
export type IntakeUncertainty = z.infer<typeof intakeUncertaintySchema>;

const intakeDuplicateSchema = z.strictObject({
  kind: z.enum(["draft", "order"]),
  id: address,
  reason: z.enum(["reference", "route_date"]),
});
/** What a draft may repeat. */
export type IntakeDuplicate = z.infer<typeof intakeDuplicateSchema>;

export const intakeDraftSchema = z.strictObject({
  /** Also names the one attempt to create the order. */
  id: z.uuid(),
  source: intakeSourceSchema,
  fields: intakeDraftFieldsSchema,
  additionalStops: z.array(intakeStopSchema).max(MAX_STOPS),
  issues: z.array(z.enum(INTAKE_ISSUES)),
  vehicleTypeId: z.string().min(1).max(100).nullable().default(null),
  /** From the pickup to the drop-off. A list of another length says nothing. */
  places: z.array(intakePlaceSchema.nullable()).max(MAX_POINTS).default([]),
  arrivals: z.array(intakeWindowSchema.nullable()).max(MAX_POINTS).default([]),
  uncertain: z.array(intakeUncertaintySchema).max(40).default([]),
  duplicates: z.array(intakeDuplicateSchema).max(20),
});
/** An order that the assistant has read somewhere and nobody has created yet. */
export type IntakeDraft = z.infer<typeof intakeDraftSchema>;

const intakeVehicleTypeSchema = z.strictObject({
  id: z.string().min(1).max(100),
  name: z.string().min(1).max(200),
});

/** What the assistant's tool `intake_prepare_drafts` answers. */
export const intakeDraftsResultSchema = z.strictObject({
  drafts: z.array(intakeDraftSchema).max(MAX_DRAFTS),
  /** Among how many orders duplicates were looked for. */
  existingOrdersChecked: z.int().min(0),
  duplicateCheckComplete: z.boolean(),
  ordersCreated: z.literal(0),
  vehicleTypes: z.array(intakeVehicleTypeSchema).max(50),
});
export type IntakeDraftsResult = z.infer<typeof intakeDraftsResultSchema>;

export const MAX_AGREED_PRICE_CENTS = 10_000_000;

export const intakeDraftEditSchema = z.strictObject({
  draftId: z.uuid(),
  /** Null: the user has taken the window away. */
  windows: z
    .array(z.strictObject({ index: pointIndex, window: intakeWindowSchema.nullable() }))
    .max(MAX_POINTS)
    .default([]),
  vehicleTypeId: z.string().min(1).max(100).optional(),
  customer: z.strictObject({ name: typed(), email: typed(), phone: typed() }).optional(),
  /** The points whose suggested place the user has accepted. */
  takenPlaces: z.array(pointIndex).max(MAX_POINTS).default([]),
  pricing: z
    .discriminatedUnion("kind", [
      z.strictObject({
        kind: z.literal("agreed_price"),
        agreedPriceCents: z.int().min(0).max(MAX_AGREED_PRICE_CENTS),
      }),
      z.strictObject({ kind: z.literal("no_price") }),
    ])
    .optional(),
});
/** What the user has changed in a draft. It goes to the assistant with the next message. */
export type IntakeDraftEdit = z.infer<typeof intakeDraftEditSchema>;

export const intakeDraftEditsSchema = z.array(intakeDraftEditSchema).max(MAX_DRAFTS);

export const emptyIntakeDraftEdit = (draftId: string): IntakeDraftEdit => ({ draftId, windows: [], takenPlaces: [] });

/** The places of a draft, one for each point of its route; nothing when the list does not fit the route. */
export const routePlaces = ({ places, additionalStops }: Pick<IntakeDraft, "places" | "additionalStops">) =>
  places.length === additionalStops.length + 2 ? places : undefined;
