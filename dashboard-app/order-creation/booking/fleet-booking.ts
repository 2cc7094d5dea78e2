/*
 * Asks a fleet for a price and places bookings with it, either publicly by the slug of its page or
 * directly by its organization id. Both ways share one service and differ in the client and in the
 * field that names the fleet. The route is built by the same function for a quote and for an
 * order, so both describe it alike, and the order adds contact, goods and the accepted price.
 * Answers pass through mappers that give callers plain numbers and ISO strings in place of
 * protobuf values.
 */
import { create } from "@bufbuild/protobuf";
import { type CallOptions, createClient } from "@connectrpc/connect";
import { createServiceTransport, orderTransport } from "#app/runtime";
import {
  type CreateDirectedFleetBookingOrderResponse,
  FleetBookingPageService,
  type FleetBookingWaypoint,
  FleetBookingWaypointSchema,
  type QuotePublicFleetBookingResponse,
  type SelectedExtra,
  SelectedExtraSchema,
  VehicleSelectionSource,
} from "#sdk/gen/orders/v1/order_pb";
import type { BookingExtra } from "#sdk/gen/pricing/v1/pricing_pb";
import { type ShipmentDetailsInput, toShipmentGoodsLines } from "../rules/shipment-request";
import {
  type BookingQuoteMode,
  normalizeBookingQuoteMode,
  timestampToIsoOrEpoch,
  timestampToIsoOrNull,
} from "./booking-terms";

/**
 * Carries the directed calls; the public ones go through the client below, whose transport is made
 * without auth.
 */
const fleets = createClient(FleetBookingPageService, orderTransport);
/** Anybody may book on a fleet's page. */
const publicFleets = createClient(FleetBookingPageService, createServiceTransport("order", { withAuth: false }));

type OptionalText = string | null | undefined;

/**
 * Coordinates, place and contact may be null or left out; toFleetBookingWaypoint fills the gaps.
 */
export type BookingStop = {
  address: string;
  latitude?: number | null;
  longitude?: number | null;
  googlePlaceId?: OptionalText;
  placeName?: OptionalText;
  deliveryInfo?: { name?: OptionalText; phone?: OptionalText; email?: OptionalText; details?: OptionalText } | null;
};

/**
 * Names one option at most. A missing option is sent as "" and a missing quantity as 0.
 */
type ChosenExtra = { extraId: string; optionId?: string; quantity?: number };

/** What is to be driven: all that a price needs to know. */
export type FleetBookingRoute = {
  /**
   * In driving order. Stops with a blank address are skipped, and at least two have to remain.
   */
  stops: readonly BookingStop[];
  vehicleTypeId?: string;
  extras?: readonly ChosenExtra[];
};

export type FleetBookingRequest = FleetBookingRoute & {
  /** Names one attempt; a repeat under the same key never books twice. */
  idempotencyKey: string;
  customerName: string;
  customerPhone: string;
  customerEmail?: OptionalText;
  reference?: string;
  /**
   * Sent on as given, with no check of the format here; the same holds for the time and the
   * timezone.
   */
  requestedPickupDate?: string;
  requestedPickupTime?: string;
  customerTimezone?: string;
  notes?: string;
  locale?: string;
  /** The price that the customer has accepted. */
  quoteId?: string;
  /**
   * Must be a whole number: BigInt throws a RangeError on a fraction such as 1250.5, before
   * anything is sent. Left out, it goes as 0.
   */
  quotedAmountCents?: number;
  shipmentDetails?: ShipmentDetailsInput;
  /**
   * Counts as MANUAL when left out.
   */
  vehicleSelectionSource?: VehicleSelectionSource;
};

/** The stops that have an address, by their part in the route. */
export function splitBookingStops<Stop extends Pick<BookingStop, "address">>(
  stops: readonly Stop[],
): { pickup: Stop; dropoff: Stop; intermediate: Stop[] } {
  // Blank addresses go first, so the parts fall to the stops that are filled in: "", "A", "B", "C"
  // gives pickup A, intermediate B and dropoff C.
  const [pickup, ...intermediate] = stops.filter(({ address }) => address.trim());
  // Takes the last stop off the list, which leaves just the ones in between. With a single filled
  // stop there is nothing to take, and the check below throws.
  const dropoff = intermediate.pop();
  if (!pickup || !dropoff) throw new Error("Pickup and dropoff addresses are required.");
  return { pickup, dropoff, intermediate };
}

/**
 * The index counts through the whole route, pickup included. The place id is written both on the
 * waypoint and in its details, so the two have to stay equal. Missing coordinates become 0 and
 * missing texts "", the default values of plain protobuf fields.
 */
export function toFleetBookingWaypoint(stop: BookingStop, waypointIndex: number): FleetBookingWaypoint {
  const { address, latitude, longitude, deliveryInfo } = stop;
  const googlePlaceId = stop.googlePlaceId ?? "";
  const { name, phone, email, details } = deliveryInfo ?? {};
  return create(FleetBookingWaypointSchema, {
    location: { address, latitude: latitude ?? 0, longitude: longitude ?? 0 },
    googlePlaceId,
    details: {
      waypointIndex,
      contact: { name: name ?? "", phone: phone ?? "", email: email ?? "" },
      details: details ?? "",
      placeName: stop.placeName ?? "",
      googlePlaceId,
    },
  });
}

/**
 * The defaults stand in for undefined; no list at all gives an empty one.
 */
export const toSelectedExtras = (extras: readonly ChosenExtra[] = []): SelectedExtra[] =>
  extras.map(({ extraId, optionId = "", quantity = 0 }) =>
    create(SelectedExtraSchema, { extraId, optionId, quantity }),
  );

/**
 * Numbers the waypoints without a gap: with four filled stops the pickup is 0, the intermediate
 * ones 1 and 2, and the dropoff 3. Throws when fewer than two stops have an address, so neither a
 * quote nor an order is requested for such a route.
 */
function routeOf({ stops, vehicleTypeId = "", extras }: FleetBookingRoute) {
  const { pickup, dropoff, intermediate } = splitBookingStops(stops);
  return {
    pickup: toFleetBookingWaypoint(pickup, 0),
    stops: intermediate.map((stop, index) => toFleetBookingWaypoint(stop, index + 1)),
    dropoff: toFleetBookingWaypoint(dropoff, intermediate.length + 1),
    vehicleTypeId,
    extras: toSelectedExtras(extras),
  };
}

/**
 * Picks the fields by name, so further keys on the request are not passed along. The caller adds
 * the slug or the organization id. With "??" just null and undefined are replaced.
 */
function orderOf(request: FleetBookingRequest) {
  return {
    ...routeOf(request),
    idempotencyKey: request.idempotencyKey,
    customerContact: {
      name: request.customerName,
      phone: request.customerPhone,
      email: request.customerEmail ?? "",
    },
    reference: request.reference ?? "",
    requestedPickupDate: request.requestedPickupDate ?? "",
    requestedPickupTime: request.requestedPickupTime ?? "",
    customerTimezone: request.customerTimezone ?? "",
    notes: request.notes ?? "",
    locale: request.locale ?? "",
    quoteId: request.quoteId ?? "",
    quotedAmountCents: BigInt(request.quotedAmountCents ?? 0),
    shipmentDetails: toShipmentGoodsLines(request.shipmentDetails),
    vehicleSelectionSource: request.vehicleSelectionSource ?? VehicleSelectionSource.MANUAL,
  };
}

/** What a fleet asks for a booking. */
export type FleetBookingQuote = {
  quoteId: string;
  /**
   * In cents, as are the fare and the total of the extras.
   */
  amountCents: number;
  currencyCode: string;
  distanceMeters: number;
  durationSeconds: number;
  /** Nothing for a price that does not run out. */
  validUntil: string | null;
  /**
   * A mode that is not known counts as "off".
   */
  quoteMode: BookingQuoteMode;
  fareCents: number;
  extrasTotalCents: number;
  extras: QuotePublicFleetBookingResponse["extras"];
};

/**
 * Number keeps amounts exact up to 2^53 − 1 cents. The currency falls back with "||" because an
 * unset protobuf string arrives as "" and not as undefined. Extras are copied one by one, so the
 * list and its entries are not the response's own objects.
 */
export const mapFleetBookingQuote = (quote: QuotePublicFleetBookingResponse): FleetBookingQuote => ({
  quoteId: quote.quoteId,
  amountCents: Number(quote.amountCents),
  currencyCode: quote.currencyCode || "EUR",
  distanceMeters: quote.distanceMeters,
  durationSeconds: quote.durationSeconds,
  validUntil: timestampToIsoOrNull(quote.validUntil),
  quoteMode: normalizeBookingQuoteMode(quote.quoteMode),
  fareCents: Number(quote.fareCents),
  extrasTotalCents: Number(quote.extrasTotalCents),
  extras: quote.extras.map((extra) => ({ ...extra })),
});

/** The price of a fleet that is known by the slug of its page. */
export const quotePublicBooking = async (slug: string, route: FleetBookingRoute, options?: CallOptions) =>
  mapFleetBookingQuote(await publicFleets.quotePublicFleetBooking({ ...routeOf(route), slug }, options));

/** The price of a fleet whose customer one is. */
export const quoteDirectedBooking = async (
  fleetOrganizationId: string,
  route: FleetBookingRoute,
  options?: CallOptions,
) => mapFleetBookingQuote(await fleets.quotePublicFleetBooking({ ...routeOf(route), fleetOrganizationId }, options));

/** A booking that is placed, or one that has to be paid first. */
export type FleetBookingOrderResult =
  | { kind: "checkout"; checkoutUrl: string; checkoutSessionId: string; statusToken: string; expiresAt: string }
  | { kind: "booking"; booking: { orderId: string; trackingUrl: string; createdAt: string } };

/**
 * Expects a checkout with an address to go to, or else a booking.
 */
export function mapFleetBookingOrderResult({
  checkout,
  booking,
}: Pick<CreateDirectedFleetBookingOrderResponse, "checkout" | "booking">): FleetBookingOrderResult {
  // Tested before the booking, so an answer with both still leads to payment. A checkout without
  // an address does not count, and the booking decides.
  if (checkout?.checkoutUrl) {
    const { checkoutUrl, checkoutSessionId, statusToken, expiresAt } = checkout;
    return {
      kind: "checkout",
      checkoutUrl,
      checkoutSessionId,
      statusToken,
      expiresAt: timestampToIsoOrEpoch(expiresAt),
    };
  }
  // With neither part there is no order to show, so the call fails instead of reporting success.
  if (!booking) throw new Error("Booking response was empty.");
  const { orderId, trackingUrl, createdAt } = booking;
  // A missing creation time becomes the start of 1970, which keeps the field a valid ISO string.
  return { kind: "booking", booking: { orderId, trackingUrl, createdAt: timestampToIsoOrEpoch(createdAt) } };
}

/**
 * The request is built before the call, so a missing address rejects the promise without anything
 * being sent.
 */
export const createPublicBookingOrder = async (slug: string, request: FleetBookingRequest) =>
  mapFleetBookingOrderResult(await publicFleets.createPublicFleetBookingOrder({ ...orderOf(request), slug }));

/**
 * The organization id is split off first, since orderOf knows nothing of it, and is put back next
 * to the finished order.
 */
export const createDirectedBookingOrder = async ({
  fleetOrganizationId,
  ...request
}: FleetBookingRequest & { fleetOrganizationId: string }) =>
  mapFleetBookingOrderResult(
    await fleets.createDirectedFleetBookingOrder({ ...orderOf(request), fleetOrganizationId }),
  );

/** A service that a fleet offers with its bookings. */
export type FleetBookingExtra = Pick<
  BookingExtra,
  "id" | "slug" | "name" | "description" | "type" | "required" | "defaultSelected" | "maxQuantity" | "sortOrder"
> & {
  unitPriceCents: number;
  options: {
    id: string;
    key: string;
    name: string;
    description: string;
    priceDeltaCents: number;
    sortOrder: number;
  }[];
};

/**
 * Takes off the protobuf bookkeeping fields and the pricing model, and turns prices into numbers.
 * The sort order is carried along but not applied: extras and options stay in the order of the
 * answer.
 */
export const mapFleetBookingExtras = ({ extras }: { extras: readonly BookingExtra[] }): FleetBookingExtra[] =>
  extras.map(({ $typeName: _, $unknown: __, pricingModel: ___, unitPriceCents, options, ...extra }) => ({
    ...extra,
    unitPriceCents: Number(unitPriceCents),
    options: options.map(({ $typeName: _, $unknown: __, priceDeltaCents, ...option }) => ({
      ...option,
      priceDeltaCents: Number(priceDeltaCents),
    })),
  }));
