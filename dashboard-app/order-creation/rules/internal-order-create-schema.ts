/*
 * Checks an incoming order with Zod and hands back trimmed texts and filled-in defaults. Small
 * builders set the shared limits for texts, prices and mail addresses, and the schemas for stops,
 * goods and proof nest into the exported one. A last refinement ties the carrier fields together:
 * a published order needs `offeredCarrierPriceCents` and may have no carrier, assignment or
 * `carrierPriceCents`, while an unpublished one may not have the offered amount. Its issue lands
 * on `offeredCarrierPriceCents`, whichever of these fields caused it.
 */
import { z } from "zod";
import { isRecord, parseSoftHardTimeWindow } from "#app/runtime";
import { TimeWindowType } from "#sdk/gen/orders/v1/order_pb";
import { isShipmentItemValid } from "./shipment-item-checks";
import { type GoodsProfile, isShipmentItemFilled, MAX_SHIPMENT_ITEMS } from "./shipment-items";

const MAX_PRICE_CENTS = 100_000_000;

/**
 * Trimming comes before the length checks, so blanks alone fail a minimum of 1 and padding doesn't
 * count towards the maximum. "Too short" has 9 characters and fails the minimum of 10 for
 * `reason`.
 */
const text = (max: number, min = 0) => z.string().trim().min(min).max(max);
/**
 * A missing field becomes "", so code after the parse needs no undefined check; null is still
 * refused.
 */
const optionalText = (max: number) => text(max).default("");
/**
 * Whole cents only. `price(0)` lets a free amount through, `price(1)` doesn't; both ends of the
 * range are allowed.
 */
const price = (min: number) => z.int().min(min).max(MAX_PRICE_CENTS);
const email = z.email().max(320);

/**
 * Both ends are optional by type, so the refinement decides whether the fields together make a
 * window. A time zone and type without start and end are refused, with the issue on `timeWindow`
 * as a whole.
 */
const timeWindow = z
  .object({
    start: z.string().optional(),
    end: z.string().optional(),
    timeZone: z.string(),
    windowType: z.union([z.literal(TimeWindowType.SOFT), z.literal(TimeWindowType.HARD)]),
  })
  .refine((window) => parseSoftHardTimeWindow(window) !== null, "Enter a valid arrival window.");

const stop = z.object({
  address: text(1000, 1),
  latitude: z.number().min(-90).max(90),
  longitude: z.number().min(-180).max(180),
  timeWindow: timeWindow.optional(),
  deliveryInfo: z
    .object({ name: z.string().max(200), phone: z.string().max(80), details: z.string().max(2000) })
    .partial()
    .optional(),
});

/** Goods that can be sent as they are. */
function isGoodsProfile(value: unknown): value is GoodsProfile {
  // The list check must precede the cast below, and the length limit keeps an oversized list from
  // being scanned.
  if (!isRecord(value) || !Array.isArray(value.items) || value.items.length > MAX_SHIPMENT_ITEMS) return false;
  const { items } = value as GoodsProfile;
  // Lines that nobody filled in are skipped, so an empty list passes. One filled but invalid line
  // refuses the whole profile.
  return items.every((item) => !isShipmentItemFilled(item) || isShipmentItemValid(item));
}

/**
 * An override has to spell out each setting: leaving one out is an issue and isn't read as false
 * or 0.
 */
const proofPolicy = z.object({
  pickupMinPhotoCount: z.int().min(0),
  dropoffMinPhotoCount: z.int().min(0),
  pickupBarcodeRequired: z.boolean(),
  pickupCargoDescriptionRequired: z.boolean(),
  pickupSignatureRequired: z.boolean(),
  pickupSenderNameRequired: z.boolean(),
  dropoffRecipientNameRequired: z.boolean(),
  dropoffSignatureRequired: z.boolean(),
  dropoffLeftAtDoorAllowed: z.boolean(),
  dropoffBarcodeRequired: z.boolean(),
  dropoffAgeVerificationRequired: z.boolean(),
  dropoffSignedDeliveryNoteRequired: z.boolean(),
  disabled: z.boolean(),
  arrivalLocationCheckDisabled: z.boolean(),
});

/**
 * An internal order that somebody creates on behalf of a customer, with the prices of both sides. For orders that come
 * in from outside the form.
 * @public
 */
export const internalOrderCreateSchema = z
  .object({
    stops: z.array(stop).min(2).max(20),
    vehicleTypeId: text(100, 1),
    scheduledAt: z.iso.datetime({ offset: true }),
    extras: z
      .array(
        z.object({
          extraId: z.string().min(1),
          optionId: z.string().optional(),
          quantity: z.int().min(1).max(999),
        }),
      )
      .max(100),
    goodsProfile: z.custom<GoodsProfile>(isGoodsProfile, "Check the shipment lines or clear them.").optional(),
    customer: z.object({ name: text(200, 1), email: z.string().trim().pipe(email), phone: optionalText(80) }),
    recipient: z.object({
      name: text(200, 1),
      email: z
        .string()
        .trim()
        .pipe(z.union([z.literal(""), email]))
        .default(""),
      phone: optionalText(80),
    }),
    customerOrganizationId: z.string().max(200).optional(),
    customerUserId: z.string().max(200).optional(),
    carrierOrganizationId: z.string().max(200).optional(),
    crmAccountId: z.uuid().optional(),
    crmAccountDisplayName: text(200).optional(),
    assignment: z
      .object({
        kind: z.enum(["fleet_driver", "marketplace_driver"]),
        organizationId: z.string().min(1),
        memberId: z.string().min(1),
        userId: z.string().min(1),
        name: z.string().max(200),
      })
      .optional(),
    customerPriceCents: price(1),
    carrierPriceCents: price(0).optional(),
    publishToMarketplace: z.boolean().default(false),
    offeredCarrierPriceCents: price(1).optional(),
    expectedStandardPriceCents: price(0).nullable(),
    quoteInputFingerprint: z.string().length(64),
    priceOverrideReason: optionalText(500),
    reason: text(500, 10),
    notes: optionalText(4000),
    internalReference: optionalText(120),
    expenseCode: optionalText(120),
    projectCode: optionalText(120),
    expenseMemo: optionalText(500),
    documentAttachmentUploadIds: z.array(z.string().min(1).max(512)).max(60).default([]),
    proofOfDeliveryPolicyOverride: proofPolicy.optional(),
    sendTrackingEmail: z.boolean(),
    locale: z.enum(["en", "de"]),
    actionId: z.uuid(),
    sourceTransportEnquiryId: z.uuid().optional(),
    sourceSenderConfirmed: z.boolean().default(false),
  })
  .refine(
    ({ publishToMarketplace, offeredCarrierPriceCents, carrierOrganizationId, assignment, carrierPriceCents }) =>
      publishToMarketplace
        ? offeredCarrierPriceCents !== undefined &&
          !carrierOrganizationId &&
          !assignment &&
          carrierPriceCents === undefined
        : offeredCarrierPriceCents === undefined,
    {
      path: ["offeredCarrierPriceCents"],
      message: "Marketplace publication requires a fixed carrier amount and no selected carrier.",
    },
  );
