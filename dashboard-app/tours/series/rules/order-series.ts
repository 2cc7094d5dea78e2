/*
 * Converts between single orders and the template from which a series creates its orders. Blockers
 * tell whether an order can be repeated at all; the template is then built from the order request,
 * and its prices can later be read and replaced. Templates and requests are cloned before they are
 * altered, so callers keep their originals. The last functions derive a short label from a
 * reference, a customer or the route.
 */
import { clone, create } from "@bufbuild/protobuf";
import { formatZonedDateKey, toProtoDate } from "#app/runtime";
import { MoneySchema } from "#sdk/gen/common/v1/types_pb";
import {
  type CreateInternalOrderRequest,
  CreateInternalOrderRequestSchema,
  type Order,
} from "#sdk/gen/orders/v1/order_pb";
import { type Series, type SeriesTemplate, SeriesTemplateSchema } from "#sdk/gen/orders/v1/series_pb";
import { MAX_SERIES_LABEL_LENGTH, SERIES_TIME_ZONE } from "./series-rule";

/** Why an order cannot be repeated; each has a text under `series.order.blockers`. */
export type SeriesBlocker =
  "schedule" | "attachments" | "podInvites" | "facilityBookings" | "carrierOffer" | "externalDriver" | "tmsReference";

/** The day of a pickup, or an empty text for none. */
export function seriesStartDate(scheduledTime: string | undefined): string {
  // NaN forces an invalid date for a missing time, which ends as empty text. The day is that of
  // the series time zone: 2026-03-30T22:30:00Z is already 2026-03-31 in Berlin.
  const start = new Date(scheduledTime || Number.NaN);
  return Number.isNaN(start.getTime()) ? "" : formatZonedDateKey(start, SERIES_TIME_ZONE);
}

/**
 * Conditions count by truthiness, so empty strings, undefined and false do not block. The result
 * keeps the order of the list.
 */
const blockersOf = (conditions: [SeriesBlocker, unknown][]) =>
  conditions.flatMap(([blocker, applies]) => (applies ? [blocker] : []));

export function seriesBlockersOfRequest(order: CreateInternalOrderRequest): SeriesBlocker[] {
  return blockersOf([
    ["schedule", !order.scheduledTime.trim()],
    ["attachments", order.documentAttachmentUploadIds.length > 0],
    ["podInvites", order.proofOfDeliveryUploadInvites.length > 0],
    ["facilityBookings", order.facilityBookingIntents.length > 0],
    ["carrierOffer", order.carrierOffer],
    ["externalDriver", order.assignment?.externalAssignee],
    ["tmsReference", order.externalTmsReference],
  ]);
}

export type SeriesBlockerFlags = {
  hasAttachments?: boolean;
  hasFacilityBooking?: boolean;
  externalAssignment?: boolean;
  hasTmsReference?: boolean;
};

/**
 * Flags cannot express a missing schedule, delivery invites or a carrier offer, so those three
 * blockers are not reported here. An absent flag counts as not applying.
 */
export const seriesBlockersOfFlags = (flags: SeriesBlockerFlags): SeriesBlocker[] =>
  blockersOf([
    ["attachments", flags.hasAttachments],
    ["facilityBookings", flags.hasFacilityBooking],
    ["externalDriver", flags.externalAssignment],
    ["tmsReference", flags.hasTmsReference],
  ]);

/** What a series creates on each of its days. A quote holds for one order only: its price goes on as agreed. */
export function seriesTemplateFromOrderRequest(
  request: CreateInternalOrderRequest,
  startDate: string,
  customerPriceCents?: number,
): SeriesTemplate {
  const order = clone(CreateInternalOrderRequestSchema, request);
  // Each day is an order of its own.
  order.clientIntentId = "";
  order.sourceConversationId = "";
  // Other kinds of pricing are left as they are. A quote becomes an agreed price, rounded because
  // BigInt throws on fractions: 1999.6 is stored as 2000. A price of 0 is still agreed; only
  // undefined leads to no price.
  if (order.pricing.case === "fleetQuoteId") {
    order.pricing =
      customerPriceCents === undefined
        ? { case: "noPrice", value: true }
        : { case: "agreedPriceCents", value: BigInt(Math.round(customerPriceCents)) };
  }
  return create(SeriesTemplateSchema, {
    kind: { case: "order", value: { order, anchorDate: toProtoDate(startDate) } },
  });
}

export const seriesTemplateOrder = ({ template }: Series): CreateInternalOrderRequest | undefined =>
  template?.kind.case === "order" ? template.kind.value.order : undefined;

export type SeriesPrices = { customerCents: number | null; driverCents: number | null };

export function seriesTemplatePrices(order: CreateInternalOrderRequest): SeriesPrices {
  const { pricing, customPriceCents, assignment } = order;
  // An agreed price wins even when it is 0, whereas the custom price counts only above 0. With
  // neither, the result is null, which means no price.
  const customer =
    pricing.case === "agreedPriceCents" ? pricing.value : customPriceCents > 0n ? customPriceCents : undefined;
  const driver = assignment?.agreedPrice?.amountCents;
  return {
    customerCents: customer === undefined ? null : Number(customer),
    driverCents: driver === undefined ? null : Number(driver),
  };
}

export function seriesTemplateWithPrices(
  { template }: Series,
  { customerCents, driverCents }: SeriesPrices,
): SeriesTemplate | undefined {
  // Only order templates carry these prices; for a tour, or a template without an order, the
  // result is undefined.
  if (template?.kind.case !== "order") return undefined;
  const priced = clone(SeriesTemplateSchema, template);
  const order = priced.kind.case === "order" ? priced.kind.value.order : undefined;
  if (!order) return undefined;
  // Must be cleared along with the new pricing. Otherwise, with an old custom price of 12500 and
  // the customer price removed, reading the prices would fall back to 12500 again.
  order.customPriceCents = 0n;
  // Cents must be whole numbers here, as BigInt throws on a fraction.
  order.pricing =
    customerCents === null
      ? { case: "noPrice", value: true }
      : { case: "agreedPriceCents", value: BigInt(customerCents) };
  // A driver price needs an assigned member. Without one the given amount is ignored; with one,
  // null removes the stored price.
  if (order.assignment?.memberId) {
    order.assignment.agreedPrice =
      driverCents === null ? undefined : create(MoneySchema, { amountCents: BigInt(driverCents), currency: "EUR" });
  }
  return priced;
}

/** "Musterweg 1 → Hafenstraße 4 (+1)" */
function routeSummary(addresses: readonly (string | undefined)[]): string {
  // Keeps what stands before the first comma: "Musterweg 1, Berlin" becomes "Musterweg 1".
  const streetOf = (address = "") => address.split(",")[0]?.trim() ?? "";
  // Dropping empty ends avoids a stray arrow when one address is missing.
  const ends = [streetOf(addresses[0]), streetOf(addresses.at(-1))].filter(Boolean).join(" → ");
  const between = addresses.length - 2;
  return between > 0 ? `${ends} (+${between})` : ends;
}

type Route = Pick<Order, "stops"> & Partial<Pick<Order, "pickup" | "dropoff">>;
/**
 * Pickup and dropoff keep their places even when undefined, so the number between the ends equals
 * the number of stops.
 */
const addressesOf = ({ pickup, stops, dropoff }: Route) => [pickup, ...stops, dropoff].map((place) => place?.address);

export const orderRouteSummary = (order: Route): string => routeSummary(addressesOf(order));

export type SeriesLabelInput = {
  reference?: string | undefined;
  customerName?: string | undefined;
  addresses: readonly (string | undefined)[];
};

export function seriesLabel({ reference, customerName, addresses }: SeriesLabelInput): string {
  // Blank texts are skipped after trimming, so a reference of spaces gives way to the customer
  // name, then to the route.
  const label = reference?.trim() || customerName?.trim() || routeSummary(addresses) || "Serie";
  return label.slice(0, MAX_SERIES_LABEL_LENGTH);
}

export const seriesLabelFromOrder = (
  order: Route & Pick<Order, "internalReference">,
  customerName: string | undefined,
): string => seriesLabel({ reference: order.internalReference, customerName, addresses: addressesOf(order) });
