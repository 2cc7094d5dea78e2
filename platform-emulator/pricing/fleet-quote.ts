/*
 * Prices a fleet's order for its own customer and later lets a single new order claim that price.
 * quoteInternalOrder picks the tariff through activeTariff, adds the fare and the extras, and
 * stores the quote and the request behind it under one id and one owner. spendFleetQuote reads
 * both back and, once every check has passed, marks the quote as used.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code } from "@connectrpc/connect";
import type { Location } from "#sdk/gen/common/v1/types_pb";
import {
  type CreateInternalOrderRequest,
  type QuoteInternalOrderRequest,
  type QuoteInternalOrderResponse,
  QuoteInternalOrderResponseSchema,
} from "#sdk/gen/orders/v1/order_pb";
import type { FleetTariff } from "#sdk/gen/pricing/v1/pricing_pb";
import type { Backend } from "../backend";
import { routeLength } from "../geo/route-length";
import { notFound, refusal } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";
import { fareFor, priceExtras, sumOf } from "./fare";
import { type ExtrasPlace, offeredFleetExtras } from "./fleet-extras";
import { PLATFORM_TARIFF_OWNER } from "./tariff-owner";

const QUOTE_MINUTES = 30;

/** A fleet's own tariff, or the standard price that it has chosen. */
export function activeTariff(
  { store }: Backend,
  organizationId: string,
  vehicleTypeId: string,
): FleetTariff | undefined {
  const own = store.fleetTariffs.get(`${organizationId}/${vehicleTypeId}`);
  // A fleet on the standard price gets the platform's current tariff, whatever figures its own row
  // holds. The result is undefined when the fleet has no row, or when the platform has none for
  // this type.
  return own?.pricingSource === "platform" ? store.fleetTariffs.get(`${PLATFORM_TARIFF_OWNER}/${vehicleTypeId}`) : own;
}

/** What a fleet charges its own customer for a route. */
export function quoteInternalOrder(
  backend: Backend,
  organizationId: string,
  request: QuoteInternalOrderRequest,
  place?: ExtrasPlace,
): QuoteInternalOrderResponse {
  const { store, clock } = backend;
  const tariff = activeTariff(backend, organizationId, request.vehicleTypeId);
  if (!tariff) throw notFound("tariff");
  // A pickup or drop-off that is not set is left out before the route is measured; the remaining
  // places keep their order of travel.
  const places = [request.pickup, ...request.stops, request.dropoff].filter((place) => place !== undefined);
  const { distanceMeters, durationSeconds } = routeLength(places as Location[]);
  const { cents: fareCents, breakdown: fareBreakdown } = fareFor(tariff, distanceMeters);
  // The fleet's own offer for this vehicle type and place serves as the price list for the chosen
  // extras.
  const extras = priceExtras(request.extras, offeredFleetExtras(store, organizationId, request.vehicleTypeId, place));
  const extrasTotalCents = sumOf(extras);
  const quote = create(QuoteInternalOrderResponseSchema, {
    quoteId: randomUUID(),
    currencyCode: "EUR",
    validUntil: timestampFromDate(new Date(clock.now().getTime() + QUOTE_MINUTES * 60_000)),
    amountCents: fareCents + extrasTotalCents,
    fareCents,
    extrasTotalCents,
    distanceMeters,
    durationSeconds,
    fareBreakdown,
    extras: extras.map(fieldsOf),
  });
  // The request is kept beside the quote because spendFleetQuote compares its vehicle type with
  // that of the order.
  store.fleetQuoteRequests.put(quote.quoteId, request, organizationId);
  return store.fleetQuotes.put(quote.quoteId, quote, organizationId);
}

/** The fleet quote of a new order, spent by it. */
export function spendFleetQuote(
  { store, clock }: Backend,
  organizationId: string,
  { pricing, vehicleTypeId }: CreateInternalOrderRequest,
  orderId: string,
): QuoteInternalOrderResponse {
  const quoteId = pricing.case === "fleetQuoteId" ? pricing.value : "";
  if (!quoteId) throw refusal(Code.FailedPrecondition, "FLEET_QUOTE_REQUIRED", "a quote is needed");
  const quote = store.fleetQuotes.get(quoteId);
  // A quote of another fleet gets the same answer as one that does not exist, so the reply does
  // not reveal that the id is in use.
  if (!quote || store.fleetQuotes.ownerOf(quoteId) !== organizationId) {
    throw refusal(Code.NotFound, "FLEET_QUOTE_NOT_FOUND", "the quote does not exist");
  }
  const spentKey = `spent-quote/${quoteId}`;
  if (store.values.has(spentKey)) {
    throw refusal(Code.FailedPrecondition, "FLEET_QUOTE_ALREADY_USED", "the quote belongs to another order");
  }
  // The end is exclusive: a quote valid until 10:30 is refused at exactly 10:30.
  const hasRunOut = !quote.validUntil || timestampDate(quote.validUntil) <= clock.now();
  if (hasRunOut || store.fleetQuoteRequests.get(quoteId)?.vehicleTypeId !== vehicleTypeId) {
    throw refusal(Code.FailedPrecondition, "FLEET_QUOTE_REJECTED", "the quote has run out or is for another transport");
  }
  // Written last, so that a refused attempt leaves the quote free for another try.
  store.values.set(spentKey, orderId);
  return quote;
}
