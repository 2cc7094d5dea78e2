/*
 * Gives the owner of a linked guest booking the web address where he manages it.
 */
import type { ServiceImpl } from "@connectrpc/connect";
import type { MarketplaceBookingService } from "#sdk/gen/orders/v1/marketplace_booking_pb";
import type { Backend } from "../backend";
import { callerOf } from "../rpc/caller-context";
import { notFound } from "../rpc/refusal";
import { isOwnOrder } from "./order-access";

/** Bookings that somebody made as a guest and later linked with his account. */
export function guestBookingMethods({
  store,
  origin,
}: Backend): Partial<ServiceImpl<typeof MarketplaceBookingService>> {
  return {
    getAccountGuestBookingManagementLink: ({ bookingRequestId, locale }, context) => {
      const caller = callerOf(context);
      // An empty id is ruled out because it would match any order that has no booking request.
      const order = store.orders
        .list()
        .find((entry) => bookingRequestId !== "" && entry.bookingRequestId === bookingRequestId);
      // Somebody else's booking and one that was not linked look the same as a missing one.
      if (!order?.linkedGuestBooking || !isOwnOrder(order, caller)) throw notFound("booking");
      return { url: `${origin}/${locale || "en"}/booking/${bookingRequestId}` };
    },
  };
}
