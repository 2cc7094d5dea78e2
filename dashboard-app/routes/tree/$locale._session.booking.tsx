import { createFileRoute } from "@tanstack/react-router";
import { AccountBookingScreen } from "#app/order-creation/booking-link";
import { bookingSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_session/booking")({ component: AccountBooking });

function AccountBooking() {
  return <AccountBookingScreen booking={useSearchValues(bookingSearch).booking} />;
}
