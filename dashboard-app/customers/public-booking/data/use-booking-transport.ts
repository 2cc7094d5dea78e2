/*
 * Gathers what a customer can choose for the transport, driven by the state of the booking form.
 * The vehicle cards, the goods categories and the extras are all switched by one flag, which
 * follows from the content of the booking page.
 */
import {
  type BookingContent,
  bookingContentIncludesTransport,
  isCompleteBookingContent,
} from "#app/customers/booking-pages";
import { useBookingExtras } from "./use-booking-extras";
import { usePublicGoodsCategories, usePublicVehicleLayout } from "./use-booking-items";
import { useBookingVehicleCards } from "./use-booking-vehicle-cards";
import type { PublicBooking } from "./use-public-booking-form";

/** What the fleet offers for the transport: vehicles, kinds of goods, extras. */
export function useBookingTransport(slug: string, booking: PublicBooking, content: BookingContent) {
  const enabled = bookingContentIncludesTransport(content);
  const categories = usePublicGoodsCategories(enabled);
  const vehicleLayout = usePublicVehicleLayout(enabled);
  const cards = useBookingVehicleCards({
    bookingPage: booking.bookingPage,
    enabled,
    requirement: booking.transportRequirement,
    goodsProfile: booking.goodsProfile,
    categories,
  });
  // Extras depend on the vehicle type, so where no vehicle is asked for, an empty id goes in
  // whatever has been selected. Content that is not complete is narrowed to the required extras.
  const extras = useBookingExtras({
    slug,
    vehicleTypeId: booking.transportRequirement.vehicleRequired ? booking.selectedVehicleTypeId : "",
    state: booking.extrasState,
    onChange: booking.setExtrasState,
    enabled,
    onlyRequired: !isCompleteBookingContent(content),
  });
  const selectedVehicle = cards.vehicleCards.find(({ id }) => id === booking.selectedVehicleTypeId);
  return { ...cards, categories, vehicleLayout, extras, selectedVehicle };
}

export type BookingTransport = ReturnType<typeof useBookingTransport>;
