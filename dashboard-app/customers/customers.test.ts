/*
 * Checks how bookings, quotes and fleet links are translated between the generated protobuf
 * messages and the plain objects of the dashboard. Most cases leave fields out on purpose, to pin
 * down the defaults that the mappers put in their place.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import {
  mapFleetBookingOrderResult,
  mapFleetBookingQuote,
  splitBookingStops,
  toFleetBookingWaypoint,
} from "#app/order-creation/booking";
import { mapFleetCustomerLink } from "#app/order-creation/fleet-links";
import {
  CreateDirectedFleetBookingOrderResponseSchema,
  FleetCustomerLinkSchema,
  FleetCustomerLinkState,
  QuotePublicFleetBookingResponseSchema,
} from "#sdk/gen/orders/v1/order_pb";

it("books the stops that have an address", () => {
  const [a, blank, b, c] = ["A", " ", "B", "C"].map((address) => ({ address }));
  // Destructured items may be undefined to the compiler; the check narrows them to real stops.
  if (!a || !blank || !b || !c) throw new Error("Stops are missing");
  // The blank stop is dropped before first and last are chosen. A, B and C remain, so B alone is
  // in between; in the next case only A remains, and there is no dropoff.
  expect(splitBookingStops([a, blank, b, c])).toEqual({ pickup: a, intermediate: [b], dropoff: c });
  expect(() => splitBookingStops([a, blank])).toThrow("Pickup and dropoff addresses are required.");
  expect(toFleetBookingWaypoint(a, 2)).toMatchObject({
    location: { address: "A", latitude: 0, longitude: 0 },
    details: { waypointIndex: 2, contact: { name: "" } },
  });
});

it("reads what a fleet answers to a booking", () => {
  const answer = (fields: object) =>
    mapFleetBookingOrderResult(create(CreateDirectedFleetBookingOrderResponseSchema, fields));
  const booking = { orderId: "o", trackingUrl: "https://t" };
  // The address to pay at decides the kind. A checkout message without one, as in the next case,
  // counts as a plain booking.
  expect(answer({ booking, checkout: { checkoutUrl: "https://pay" } })).toMatchObject({ kind: "checkout" });
  expect(answer({ booking, checkout: {} })).toMatchObject({ kind: "booking", booking });
  expect(() => answer({})).toThrow("Booking response was empty.");
  // 64-bit protobuf integers arrive as bigint, so 990n has to come out as the number 990. The
  // currency and the quote mode are left out here and get their defaults.
  const quote = mapFleetBookingQuote(create(QuotePublicFleetBookingResponseSchema, { amountCents: 990n }));
  expect(quote).toMatchObject({ amountCents: 990, currencyCode: "EUR", validUntil: null, quoteMode: "off" });
});

it("reads how a business books its fleet", () => {
  const link = (fields: object) => mapFleetCustomerLink(create(FleetCustomerLinkSchema, fields));
  // Without the configured flag the "binding" that was sent is ignored, and the default settings
  // apply. A missing creation time becomes the start of the Unix epoch.
  expect(link({ bookingQuoteMode: "binding" })).toMatchObject({
    status: "invited",
    source: "booking_page",
    customerOrganizationId: null,
    createdAt: "1970-01-01T00:00:00.000Z",
    bookingSettings: { configured: false, allowScheduledOrders: true, quoteMode: "off" },
  });
  // With the flag set, the fields count as sent: scheduled orders, left out here, now read as
  // false and no longer as the default true.
  const settled = {
    bookingSettingsConfigured: true,
    bookingQuoteMode: "binding",
    state: FleetCustomerLinkState.BLOCKED,
  };
  expect(link(settled)).toMatchObject({
    status: "blocked",
    bookingSettings: { allowScheduledOrders: false, quoteMode: "binding" },
  });
});
