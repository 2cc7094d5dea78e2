/*
 * Reads the booking from the search and hands it to the booking screen inside the account frame.
 * The business-booking route renders the same screen.
 */
import { createFileRoute } from "@tanstack/react-router";
import { AccountFrame } from "#app/onboarding";
import { AccountBookingScreen } from "#app/order-creation/booking-link";
import { bookingSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_session/booking")({ component: AccountBooking });

function AccountBooking() {
  const { booking } = useSearchValues(bookingSearch);
  return (
    <AccountFrame>
      <AccountBookingScreen booking={booking} />
    </AccountFrame>
  );
}
