/*
 * Takes price requests and orders for a fleet, either from guests through the slug of an open
 * booking page or from businesses through an active link. Both ways meet in the same pricing and
 * ordering helpers, which hand the work to the fleet's internal quotes and orders and add the tax
 * for the customer. The finished order is then changed once more to record its channel and the
 * customer's account. A public order ends in a confirmation or in a checkout, while a directed one
 * also updates the counters of its link.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import {
  type CreateDirectedFleetBookingOrderRequest,
  CreateInternalOrderRequestSchema,
  type CreatePublicFleetBookingOrderRequest,
  type FleetBookingPageService,
  FleetCustomerLinkState,
  type Order,
  QuoteInternalOrderRequestSchema,
  type QuotePublicFleetBookingRequest,
} from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { createInternalOrder } from "../orders/internal-order";
import { changeOrder } from "../orders/order-changes";
import { moneyOf, withTax } from "../orders/order-money";
import { trackingUrl } from "../orders/tracking-page";
import { beginPayment } from "../payments/payment-intents";
import type { ExtrasPlace } from "../pricing/fleet-extras";
import { quoteInternalOrder } from "../pricing/fleet-quote";
import { callerOf } from "../rpc/caller-context";
import { forbidden, invalid, notFound } from "../rpc/refusal";
import { momentOf } from "../series/days";
import { confirmBooking, keepBookingLanguage } from "./booking-confirmation";
import { bookingPageMethods, openBookingPage, vehicleFor } from "./booking-page-service";
import { directParties } from "./customer-orders";
import { bookedBy, recordOfGuest, recordOfLink } from "./customer-records";
import { withDirectOrderTerms } from "./direct-order-terms";

type Booking = Pick<QuotePublicFleetBookingRequest, "pickup" | "stops" | "dropoff" | "vehicleTypeId" | "extras">;
type BookingOrder = CreateDirectedFleetBookingOrderRequest | CreatePublicFleetBookingOrderRequest;

/**
 * Stops without a location are dropped, so the route can have fewer stops than the request.
 */
const routeOf = ({ pickup, stops, dropoff, vehicleTypeId, extras }: Booking) => ({
  pickup: pickup?.location,
  stops: stops.flatMap(({ location }) => location ?? []),
  dropoff: dropoff?.location,
  vehicleTypeId,
  extras,
});

const CHECKOUT_MINUTES = 30;

/** Orders that customers place with a fleet: anybody on its booking page, linked businesses from their own workspace. */
export function fleetBookingMethods(backend: Backend): Partial<ServiceImpl<typeof FleetBookingPageService>> {
  const { store, clock, accounts } = backend;

  // A missing link is refused just like one that is invited or blocked. The terms are refreshed on
  // each call, so a quote follows the fleet's present settings.
  function linkOf(caller: Caller, fleetId: string) {
    const link = store.fleetCustomerLinks
      .list(fleetId)
      .find(({ customerOrganizationId }) => customerOrganizationId === caller.organizationId);
    if (link?.state !== FleetCustomerLinkState.ACTIVE) throw forbidden("the fleet takes no orders of this customer");
    return withDirectOrderTerms(store, link);
  }

  function quote(fleetId: string, quoteMode: string, request: Booking, place?: ExtrasPlace) {
    // A mode of "off", which also results when customers may not choose the vehicle, is answered
    // as if there were no quote.
    if (!["estimate", "binding"].includes(quoteMode)) throw notFound("quote");
    const route = create(QuoteInternalOrderRequestSchema, routeOf(request));
    const { quoteId, amountCents, currencyCode, distanceMeters, durationSeconds, ...price } = quoteInternalOrder(
      backend,
      fleetId,
      route,
      place,
    );
    const { validUntil, fareCents, extrasTotalCents, extras } = price;
    // Anybody may book here; fleets reckon without the tax.
    const total = withTax(amountCents);
    const extrasTotal = withTax(extrasTotalCents);
    return {
      ...{ quoteId, amountCents: total, currencyCode, distanceMeters, durationSeconds, validUntil, quoteMode },
      fareCents: fareCents === amountCents - extrasTotalCents ? total - extrasTotal : withTax(fareCents),
      extrasTotalCents: extrasTotal,
      extras: extras.map((extra) => ({ ...extra, totalPriceCents: withTax(extra.totalPriceCents) })),
    };
  }

  /** When the customer wants the goods to be picked up, by the clock on his wall; at once when he does not say. */
  function pickupTime({ requestedPickupDate, requestedPickupTime, customerTimezone }: BookingOrder): Date {
    // A time without a date is ignored and means now; a date without a time means 08:00 on that
    // day.
    if (!requestedPickupDate) return clock.now();
    return momentOf(requestedPickupDate, requestedPickupTime || "08:00", customerTimezone || undefined);
  }

  /** The fleet carries the order out as its own. */
  function placeOrder(customer: Caller, fleetId: string, request: BookingOrder, place?: ExtrasPlace): Order {
    const { customerContact: contact } = request;
    if (!contact?.name || !contact.phone) throw invalid("name and phone number are needed");
    const agreed = request.quoteId ? store.fleetQuotes.get(request.quoteId) : undefined;
    // The stored quote is without tax, while the customer sends back the taxed amount that he was
    // shown, so the tax is added before comparing.
    if (agreed && withTax(agreed.amountCents) !== request.quotedAmountCents)
      throw invalid("the price is not that of the quote");
    const fleet = accounts.organization.find(({ id }) => id === fleetId);
    // Only the organization is exchanged for the fleet; the user's own fields remain those of the
    // customer. This makes the order belong to the fleet, under whose id claimBookings later looks
    // for it.
    const carrier: Caller = {
      ...customer,
      organizationId: fleetId,
      organizationName: String(fleet?.name ?? ""),
      organizationType: "fleet",
    };
    // The waypoint details are gathered in the order of travel: pickup, stops, dropoff. An agreed
    // quote is passed by its id; otherwise no pricing case is set.
    const { order } = createInternalOrder(
      backend,
      carrier,
      create(CreateInternalOrderRequestSchema, {
        ...routeOf(request),
        contact,
        bookerContact: contact,
        notes: request.notes,
        internalReference: request.reference,
        scheduledTime: pickupTime(request).toISOString(),
        shipmentDetails: request.shipmentDetails,
        vehicleSelectionSource: request.vehicleSelectionSource,
        waypointDetails: [request.pickup, ...request.stops, request.dropoff].flatMap((stop) => stop?.details ?? []),
        pricing: agreed ? { case: "fleetQuoteId", value: agreed.quoteId } : { case: undefined },
      }),
      place,
    );
    return order;
  }

  const booked = (order: Order) => ({
    booking: { orderId: order.id, trackingUrl: trackingUrl(backend, order), createdAt: order.createdAt },
  });

  return {
    ...bookingPageMethods(backend),

    quotePublicFleetBooking: (request, context) => {
      // An empty slug means a linked business asking from its workspace, so only this branch needs
      // a signed-in caller.
      if (!request.slug) {
        const { bookingQuoteMode } = linkOf(callerOf(context), request.fleetOrganizationId);
        return quote(request.fleetOrganizationId, bookingQuoteMode, request);
      }
      const page = openBookingPage(store, request.slug);
      const quoteMode = page.allowVehicleSelection ? page.quoteMode : "off";
      return quote(page.organizationId, quoteMode, request, "bookingPagesEnabled");
    },

    createPublicFleetBookingOrder: (request) => {
      const page = openBookingPage(store, request.slug);
      const { organizationId: fleetId, customerPaymentPolicy } = page;
      const { name = "", email = "" } = request.customerContact ?? {};
      if (page.requireCustomerEmail && !email) throw invalid("the e-mail address is needed");
      // A guest who names no vehicle type gets the one that is determined for the page, and this
      // must be settled before the order is placed.
      const vehicleTypeId = request.vehicleTypeId || vehicleFor(store, page);
      const guest = { userId: "", name, email, memberId: "", roles: [], organizationId: "", organizationName: "" };
      // The order is placed while the arguments are evaluated, so a refusal there ends the call
      // before anything is marked or recorded.
      const order = changeOrder(
        backend,
        placeOrder(
          { ...guest, organizationType: "personal" },
          fleetId,
          { ...request, vehicleTypeId },
          "bookingPagesEnabled",
        ),
        "",
        (draft) => {
          draft.bookingChannel = "public";
          // A guest without an e-mail address matches no record and therefore gets a new one with
          // each booking.
          bookedBy(draft, recordOfGuest(backend, fleetId, name, email));
          return undefined;
        },
      );
      keepBookingLanguage(backend, order, request.locale);
      const { currency = "EUR" } = order.fareTotal ?? {};
      const amountCents = moneyOf(order).due;
      // With nothing due there is nothing to check out, so such an order is confirmed at once even
      // under the online payment policy.
      if (customerPaymentPolicy !== "trovela_online_checkout" || amountCents === 0n) {
        confirmBooking(backend, order);
        return booked(order);
      }
      const purpose = { purpose: "order", amountCents: String(amountCents), currency, returnUrl: "" } as const;
      // The order exists already at this point, but this branch does not confirm it. The reply
      // carries a checkout in place of a booking, with the order's id as the status token.
      const { checkoutUrl, paymentIntentId } = beginPayment(backend, order.id, purpose, true);
      const expiresAt = timestampFromDate(new Date(clock.now().getTime() + CHECKOUT_MINUTES * 60_000));
      return { checkout: { checkoutUrl, checkoutSessionId: paymentIntentId, statusToken: order.id, expiresAt } };
    },

    createDirectedFleetBookingOrder: (request, context) => {
      const caller = callerOf(context);
      const link = linkOf(caller, request.fleetOrganizationId);
      const order = changeOrder(backend, placeOrder(caller, request.fleetOrganizationId, request), "", (draft) => {
        draft.bookingChannel = "directed";
        // The account and the parties are set in the same change as the channel. The customer must
        // be added as a party here because the order was placed in the fleet's name.
        bookedBy(draft, recordOfLink(backend, link));
        draft.parties.push(...directParties(link, caller));
        return undefined;
      });
      // Counted only after the order has been placed and changed, so a refused order leaves the
      // link's figures alone.
      link.orderCount += 1;
      link.lastOrderAt = order.createdAt;
      store.fleetCustomerLinks.put(link.id, link, request.fleetOrganizationId);
      return booked(order);
    },
  };
}
