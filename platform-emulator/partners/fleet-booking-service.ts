import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import { PUBLIC_ORIGINS } from "#sdk/addresses";
import {
  CreateInternalOrderRequestSchema,
  type FleetBookingPageService,
  FleetCustomerLinkState,
  QuoteInternalOrderRequestSchema,
  type QuotePublicFleetBookingRequest,
} from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { createInternalOrder } from "../orders/internal-order";
import { quoteInternalOrder } from "../pricing/fleet-quote";
import { callerOf } from "../rpc/caller-context";
import { forbidden, invalid, notFound } from "../rpc/refusal";

type Booking = Pick<QuotePublicFleetBookingRequest, "pickup" | "stops" | "dropoff" | "vehicleTypeId" | "extras">;

const routeOf = ({ pickup, stops, dropoff, vehicleTypeId, extras }: Booking) => ({
  pickup: pickup?.location,
  stops: stops.flatMap(({ location }) => location ?? []),
  dropoff: dropoff?.location,
  vehicleTypeId,
  extras,
});

/** Orders that businesses place with a fleet that they are linked with. The fleet carries them out as its own. */
export function fleetBookingMethods(backend: Backend): Partial<ServiceImpl<typeof FleetBookingPageService>> {
  const { store, clock, accounts } = backend;

  function linkOf(caller: Caller, fleetId: string) {
    const link = store.fleetCustomerLinks
      .list(fleetId)
      .find(({ customerOrganizationId }) => customerOrganizationId === caller.organizationId);
    if (link?.state !== FleetCustomerLinkState.ACTIVE) throw forbidden("the fleet takes no orders of this customer");
    return link;
  }

  return {
    quotePublicFleetBooking: (request, context) => {
      if (request.slug) throw notFound("booking page");
      const { bookingQuoteMode: quoteMode } = linkOf(callerOf(context), request.fleetOrganizationId);
      if (!["estimate", "binding"].includes(quoteMode)) throw notFound("quote");
      const route = create(QuoteInternalOrderRequestSchema, routeOf(request));
      const quote = quoteInternalOrder(backend, request.fleetOrganizationId, route);
      const { quoteId, amountCents, currencyCode, distanceMeters, durationSeconds, validUntil } = quote;
      const { fareCents, extrasTotalCents, extras } = quote;
      return {
        ...{ quoteId, amountCents, currencyCode, distanceMeters, durationSeconds, validUntil, quoteMode },
        ...{ fareCents, extrasTotalCents, extras },
      };
    },

    createDirectedFleetBookingOrder: (request, context) => {
      const caller = callerOf(context);
      const link = linkOf(caller, request.fleetOrganizationId);
      const { customerContact: contact, requestedPickupDate: date, requestedPickupTime: time } = request;
      if (!contact?.name || !contact.phone) throw invalid("name and phone number are needed");
      const quote = request.quoteId ? store.fleetQuotes.get(request.quoteId) : undefined;
      if (quote && quote.amountCents !== request.quotedAmountCents) throw invalid("the price is not that of the quote");
      const fleet = accounts.organization.find(({ id }) => id === request.fleetOrganizationId);
      const carrier: Caller = {
        ...caller,
        organizationId: request.fleetOrganizationId,
        organizationName: String(fleet?.name ?? ""),
        organizationType: "fleet",
      };
      const now = clock.now();
      const { order } = createInternalOrder(
        backend,
        carrier,
        create(CreateInternalOrderRequestSchema, {
          ...routeOf(request),
          contact,
          bookerContact: contact,
          notes: request.notes,
          internalReference: request.reference,
          scheduledTime: (date ? new Date(`${date}T${time || "08:00"}`) : now).toISOString(),
          shipmentDetails: request.shipmentDetails,
          vehicleSelectionSource: request.vehicleSelectionSource,
          waypointDetails: [request.pickup, ...request.stops, request.dropoff].flatMap((stop) => stop?.details ?? []),
          pricing: quote ? { case: "fleetQuoteId", value: quote.quoteId } : { case: undefined },
        }),
      );
      link.orderCount += 1;
      link.lastOrderAt = timestampFromDate(now);
      store.fleetCustomerLinks.put(link.id, link, request.fleetOrganizationId);
      const trackingUrl = `${PUBLIC_ORIGINS.web}/t/${order.id.slice(-12).toUpperCase()}`;
      return { booking: { orderId: order.id, trackingUrl, createdAt: timestampFromDate(now) } };
    },
  };
}
