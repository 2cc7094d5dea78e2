import type { createDirectedBookingOrder, FleetBookingQuote } from "#app/order-creation/booking";
import type { FleetCustomerLinkView } from "#app/order-creation/fleet-links";
import {
  canonicalText,
  digestText,
  formatTimeWindowInput,
  formatZonedDateKey,
  formatZonedTime,
  platformNow,
  type TimeWindowLabels,
} from "#app/runtime";
import { joinFacts } from "#sdk/locale";
import { selectedExtraLines } from "../rules/extras-selection";
import type { OrderDraft } from "../rules/order-draft";
import { timeWindowMode } from "../rules/time-window-editing";

export type Partner = Pick<FleetCustomerLinkView, "fleetOrganizationId" | "fleetName" | "bookingSettings">;

export type PartnerCustomer = { name?: string; email?: string; phone?: string };

/** Whom the partner calls: who booked, else who is named in the order, else who is signed in. */
export function partnerContact({ bookerContact, contact }: OrderDraft, user: PartnerCustomer) {
  const first = (...texts: (string | undefined)[]) => texts.map((text) => text?.trim()).find(Boolean) ?? "";
  return {
    name: first(bookerContact?.name, contact.name, user.name),
    phone: first(bookerContact?.phone, contact.phone),
  };
}

export const partnerReference = ({ internalReference, shipmentDetails }: OrderDraft): string =>
  internalReference?.trim() || shipmentDetails?.referenceNumber.trim() || "";

/** What a partner needs to know to name his price. */
export const partnerRoute = ({ stops, vehicleTypeId, extras }: OrderDraft) => ({
  stops,
  ...(vehicleTypeId && { vehicleTypeId }),
  extras: selectedExtraLines(extras),
});

type Terms = {
  partner: Partner;
  user: PartnerCustomer;
  quote: FleetBookingQuote | undefined;
  locale: string;
  labels: TimeWindowLabels;
  timeZone: string;
};

/** From there every day has a date, and none is "tomorrow". */
const LONG_AGO = new Date(0);

/** The booking as the partner gets it: without what he does not take. */
export function partnerBookingRequest(
  draft: OrderDraft,
  { partner, user, quote, locale, labels, timeZone }: Terms,
): Parameters<typeof createDirectedBookingOrder>[0] {
  const { allowScheduledOrders, collectReference } = partner.bookingSettings;
  const contact = partnerContact(draft, user);
  const reference = partnerReference(draft);
  const pickup = new Date(draft.scheduledAt);
  // A booking has a time of its own for the pickup alone: the driver reads those of the other stops in his notes.
  const windows = draft.stops.map(({ address, timeWindow }, index) =>
    timeWindow && (index > 0 || timeWindowMode(timeWindow) === "window")
      ? joinFacts([address, formatTimeWindowInput(timeWindow, locale, { labels, now: LONG_AGO })])
      : "",
  );
  const notes = [draft.driverNotes?.trim(), ...windows].filter(Boolean).join("\n");
  return {
    ...partnerRoute(draft),
    fleetOrganizationId: partner.fleetOrganizationId,
    idempotencyKey: draft.createIntentId,
    customerName: contact.name,
    customerPhone: contact.phone,
    ...(user.email && { customerEmail: user.email }),
    ...(collectReference && reference && { reference }),
    ...(allowScheduledOrders && {
      requestedPickupDate: formatZonedDateKey(pickup, timeZone),
      requestedPickupTime: formatZonedTime(pickup, timeZone),
      customerTimezone: timeZone,
    }),
    ...(notes && { notes }),
    ...(draft.shipmentDetails && { shipmentDetails: { ...draft.shipmentDetails, referenceNumber: "" } }),
    ...(draft.vehicleSelectionSource && { vehicleSelectionSource: draft.vehicleSelectionSource }),
    locale,
    ...(quote && { quoteId: quote.quoteId, quotedAmountCents: quote.amountCents }),
  };
}

/** Tells whether the same is booked, whatever it costs by now. A pickup as soon as possible has no time of its own. */
export function partnerRequestDigest(
  request: ReturnType<typeof partnerBookingRequest>,
  { isSoonest }: { isSoonest: boolean },
): Promise<string> {
  const { quoteId: _, quotedAmountCents: _amount, requestedPickupDate, requestedPickupTime, ...booked } = request;
  return digestText(canonicalText([booked, !isSoonest && [requestedPickupDate, requestedPickupTime]]));
}

export const isPartnerQuoteValid = ({ validUntil }: FleetBookingQuote, now = platformNow()): boolean =>
  validUntil === null || Date.parse(validUntil) > now;
