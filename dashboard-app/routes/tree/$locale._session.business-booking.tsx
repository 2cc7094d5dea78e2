import { createFileRoute } from "@tanstack/react-router";
import { AccountBookingScreen } from "#app/order-creation/booking-link";
import { bookingSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_session/business-booking")({ component: BusinessBooking });

function BusinessBooking() {
  return <AccountBookingScreen booking={useSearchValues(bookingSearch).booking} />;
}
