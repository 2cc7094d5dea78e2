/*
 * Reads the booking from the search and renders the same framed booking screen as the plain
 * booking route, under a path of its own.
 */
import { createFileRoute } from "@tanstack/react-router";
import { AccountFrame } from "#app/onboarding";
import { AccountBookingScreen } from "#app/order-creation/booking-link";
import { bookingSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_session/business-booking")({ component: BusinessBooking });

function BusinessBooking() {
  const { booking } = useSearchValues(bookingSearch);
  return (
    <AccountFrame>
      <AccountBookingScreen booking={booking} />
    </AccountFrame>
  );
}
