/*
 * Turns what a form or draft holds into one `CreateInternalOrderRequest`.
 * `buildInternalOrderCreateRequest` first converts the time windows, then checks vehicle type,
 * both ends of the route and the price for cash collection, and only then fills the message.
 * Intermediate stops and the assignment are converted while it is filled, so their errors come
 * last. Waypoint indexes count the whole route from 0 at the pickup, and the helpers for
 * locations, old prices and extras keep no state.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { waypointDeliveryDetails } from "#app/orders";
import { toWaypointTimeWindows } from "#app/runtime";
import {
  type CarrierEngagement,
  type CreateInternalOrderRequest,
  CreateInternalOrderRequestSchema,
  type ExternalTmsReference,
  type OrderAssignment,
  type OrderCrmContext as OrderCrmContextMessage,
  VehicleSelectionSource,
} from "#sdk/gen/orders/v1/order_pb";
import type { ProofOfDeliveryPolicySchema } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { type AssignmentInput, toOrderAssignment } from "./assignment-request";
import { InternalOrderCreateValidationError } from "./internal-order-error";
import { type OrderCrmContext, toOrderCrmContext } from "./order-crm-context";
import { draftStopActivity, type OrderStop } from "./order-stop";
import { type ProofInviteInput, toProofInvites } from "./proof-invites";
import { requestContact, requestCount, requestText } from "./request-texts";
import { type ShipmentDetailsInput, toShipmentGoodsLines } from "./shipment-request";
import { toStopActivity, waypointRefAt } from "./stored-stops";

/** A stop of a route; older drafts name its position `lat` and `lng`. */
export type RouteStopInput = Partial<
  Pick<
    OrderStop,
    "address" | "latitude" | "longitude" | "timeWindow" | "activity" | "deliveryInfo" | "placeName" | "googlePlaceId"
  >
> & { lat?: number; lng?: number };

export type ContactInput = { name?: string; phone?: string; email?: string };
export type ExtraInput = { extraId?: string; serviceId?: string; optionId?: string; quantity?: number };

/** What a form, a draft or an intake knows of a fleet's own order. */
export type InternalOrderCreateInput = {
  /**
   * Order matters: the first stop is the pickup, the last the dropoff, and the position is the
   * waypoint index used elsewhere in the request.
   */
  routeStops: readonly RouteStopInput[];
  vehicleTypeId: string | null | undefined;
  contact?: ContactInput;
  bookerContact?: ContactInput;
  notes?: string;
  reference?: string;
  /**
   * Used only when the pickup has no window with a start.
   */
  scheduledTime?: string;
  extras?: readonly ExtraInput[];
  /** A price of clients that know no price modes, in cents or in euros. */
  customPriceCents?: number | bigint;
  customPrice?: number;
  /**
   * Once a case is set, `customPriceCents` goes out as 0, so the request never holds two competing
   * prices.
   */
  pricing?: CreateInternalOrderRequest["pricing"];
  /**
   * Trimmed and put in capitals, so " chf " is sent as "CHF"; a blank one becomes "EUR".
   */
  currency?: string;
  /**
   * Ignored when `carrierOffer` is set.
   */
  assignment?: AssignmentInput | OrderAssignment;
  carrierOffer?: CarrierEngagement;
  externalTmsReference?: ExternalTmsReference;
  proofOfDeliveryPolicyOverride?: MessageInitShape<typeof ProofOfDeliveryPolicySchema>;
  billingMode?: string;
  expenseCode?: string;
  projectCode?: string;
  expenseMemo?: string;
  estimatedDurationMin?: number;
  shipmentDetails?: ShipmentDetailsInput;
  vehicleSelectionSource?: VehicleSelectionSource;
  crmContext?: OrderCrmContext | OrderCrmContextMessage;
  driverCollectsCash?: boolean;
  /**
   * Position in `routeStops`, read only when the driver collects cash; without it the pickup is
   * taken.
   */
  cashStopIndex?: number;
  proofOfDeliveryUploadInvites?: readonly ProofInviteInput[];
  documentAttachmentUploadIds?: readonly string[];
  goodsAllocations?: readonly { lineIndex: number; waypointIndex: number; quantityMilli: bigint }[];
  stopDependencies?: readonly { beforeIndex: number; afterIndex: number }[];
};

/** The request that creates a fleet's own order. What is missing is thrown before anything is sent. */
export function buildInternalOrderCreateRequest(input: InternalOrderCreateInput): CreateInternalOrderRequest {
  const { routeStops, pricing } = input;
  // Stays ahead of the other checks, so an impossible date is reported even when the vehicle type
  // or a stop is missing too.
  const waypointTimeWindows = toWaypointTimeWindows(routeStops);
  // Looked up by `waypointIndex`, not by place in the list, so a later stop's window can't be
  // taken for the pickup's.
  const pickupStart = waypointTimeWindows.find(({ waypointIndex }) => waypointIndex === 0)?.timeWindow?.start;

  const vehicleTypeId = requestText(input.vehicleTypeId);
  if (!vehicleTypeId) throw new InternalOrderCreateValidationError("missing_vehicle_type");
  const pickup = toLocation(routeStops[0], "missing_pickup_coordinates");
  // With a single stop `at(-1)` would return the pickup again and the order would run from a place
  // to itself. Passing undefined makes it a missing dropoff.
  const dropoff = toLocation(routeStops.length > 1 ? routeStops.at(-1) : undefined, "missing_dropoff_coordinates");

  const legacyPriceCents = toLegacyPriceCents(input);
  const driverCollectsCash = input.driverCollectsCash === true;
  // Only an agreed price brings its own amount. In the other cases the old price fields count:
  // "noPrice" without them gives 0 and fails the cash check below.
  const priceCents = pricing?.case === "agreedPriceCents" ? pricing.value : legacyPriceCents;
  // A fleet quote is exempt because only its id is known here, not its amount.
  if (driverCollectsCash && pricing?.case !== "fleetQuoteId" && priceCents <= 0n) {
    throw new InternalOrderCreateValidationError("cash_collection_requires_price");
  }

  // Empty for a route of two stops. Because the pickup is cut off, the position in this list needs
  // 1 added to be a waypoint index: with three stops the middle one has position 0 here and index
  // 1 in the request.
  const intermediateStops = routeStops.slice(1, -1);
  return create(CreateInternalOrderRequestSchema, {
    pickup,
    dropoff,
    stops: intermediateStops.map((stop) => toLocation(stop, "missing_dropoff_coordinates")),
    stopActivities: intermediateStops.map(({ activity }, index) => ({
      waypointIndex: index + 1,
      activity: toStopActivity(draftStopActivity({ type: "stop", activity })),
    })),
    vehicleTypeId,
    contact: requestContact(input.contact),
    bookerContact: requestContact(input.bookerContact),
    notes: requestText(input.notes),
    scheduledTime: pickupStart ? timestampDate(pickupStart).toISOString() : requestText(input.scheduledTime),
    waypointTimeWindows,
    extras: toSelectedExtras(input.extras ?? []),
    customPriceCents: pricing?.case ? 0n : legacyPriceCents,
    pricing,
    currency: requestText(input.currency).toUpperCase() || "EUR",
    // Whoever is offered the order names the driver himself.
    assignment: input.carrierOffer ? undefined : toOrderAssignment(input.assignment),
    carrierOffer: input.carrierOffer,
    externalTmsReference: input.externalTmsReference,
    proofOfDeliveryPolicyOverride: input.proofOfDeliveryPolicyOverride,
    billingMode: requestText(input.billingMode),
    expenseCode: requestText(input.expenseCode),
    projectCode: requestText(input.projectCode),
    expenseMemo: requestText(input.expenseMemo),
    estimatedDurationMin: requestCount(input.estimatedDurationMin),
    waypointDetails: waypointDeliveryDetails(routeStops),
    shipmentDetails: toShipmentGoodsLines(input.shipmentDetails),
    vehicleSelectionSource: input.vehicleSelectionSource ?? VehicleSelectionSource.UNSPECIFIED,
    crmContext: toOrderCrmContext(input.crmContext),
    internalReference: requestText(input.reference),
    driverCollectsCash,
    cashCollectionWaypoint: driverCollectsCash ? waypointRefAt(input.cashStopIndex ?? 0) : undefined,
    proofOfDeliveryUploadInvites: toProofInvites(input.proofOfDeliveryUploadInvites ?? []),
    documentAttachmentUploadIds: (input.documentAttachmentUploadIds ?? []).map(requestText).filter(Boolean),
    goodsAllocations: input.goodsAllocations?.map(({ lineIndex, waypointIndex, quantityMilli }) => ({
      lineIndex,
      waypointIndex,
      quantityMilli,
    })),
    stopDependencies: input.stopDependencies?.map(({ beforeIndex, afterIndex }) => ({
      beforeWaypointIndex: beforeIndex,
      afterWaypointIndex: afterIndex,
    })),
  });
}

function toLocation(
  stop: RouteStopInput | undefined,
  missing: "missing_pickup_coordinates" | "missing_dropoff_coordinates",
) {
  // `??` keeps a coordinate of 0, which `||` would pass over in favour of the older name.
  const latitude = stop?.latitude ?? stop?.lat;
  const longitude = stop?.longitude ?? stop?.lng;
  // Both values must be real numbers; undefined, NaN and infinity are refused. A stop with `lat`
  // 51 and no longitude throws the code that the caller passed in.
  if (!Number.isFinite(latitude) || !Number.isFinite(longitude)) throw new InternalOrderCreateValidationError(missing);
  return { address: requestText(stop?.address), latitude, longitude };
}

function toLegacyPriceCents({ customPriceCents, customPrice }: InternalOrderCreateInput): bigint {
  // Handled apart because `Number.isFinite` is false for a bigint, so the search below would skip
  // it.
  if (typeof customPriceCents === "bigint") return customPriceCents > 0n ? customPriceCents : 0n;
  // Cents win over euros, even when they are 0. A missing `customPrice` becomes NaN, which the
  // search passes over, and with neither price the result is 0.
  const cents = [customPriceCents, (customPrice ?? Number.NaN) * 100].find(Number.isFinite) ?? 0;
  // `BigInt` throws on fractions, so rounding has to come first. It also absorbs floating-point
  // error: 19.99 euros times 100 is slightly below 1999 and ends as 1999n. Negative amounts become
  // 0n.
  return BigInt(Math.max(Math.round(cents), 0));
}

/**
 * A blank `extraId` falls back to `serviceId`, and an entry with neither is dropped. Filtering
 * after the texts are tidied catches ids made of spaces as well.
 */
export function toSelectedExtras(extras: readonly ExtraInput[]) {
  return extras
    .map(({ extraId, serviceId, optionId, quantity }) => ({
      extraId: requestText(extraId) || requestText(serviceId),
      optionId: requestText(optionId),
      quantity: requestCount(quantity, 1),
    }))
    .filter((extra) => extra.extraId);
}
