/*
 * Turns the vehicle types of a booking page into cards in the customer's language and checks the
 * entered goods against exactly those vehicles. The check runs without a login and names the fleet
 * by the slug of its page.
 */
import { useMemo } from "react";
import type { FleetBookingPageView } from "#app/customers/booking-pages";
import { toVehicleTypeCards, type VehicleTypeCard } from "#app/fleet/vehicle-types";
import { type GoodsCategory, type GoodsProfile, useShipmentVehicleFit } from "#app/order-creation";
import { useLocale } from "#ui/environment";
import type { TransportRequirement } from "../rules/booking-goods";

/**
 * One shared array, so that the cards keep their identity between renders while there is no page.
 */
const NO_CARDS: VehicleTypeCard[] = [];

type VehicleCardsInput = {
  bookingPage: FleetBookingPageView | null;
  enabled: boolean;
  requirement: TransportRequirement;
  goodsProfile: GoodsProfile;
  categories: readonly GoodsCategory[];
};

/** The vehicles of a booking page, and whether the goods fit into them. */
export function useBookingVehicleCards(input: VehicleCardsInput) {
  const { bookingPage, enabled, requirement, goodsProfile, categories } = input;
  const locale = useLocale();
  const vehicleCards = useMemo(
    () => (bookingPage ? toVehicleTypeCards(bookingPage.vehicleTypes, locale) : NO_CARDS),
    [bookingPage, locale],
  );
  // With no vehicle required or no card to compare, there is nothing to check and the request
  // stays off.
  const fit = useShipmentVehicleFit(goodsProfile, {
    enabled: enabled && requirement.vehicleRequired && vehicleCards.length > 0,
    categories,
    candidateVehicleTypeIds: vehicleCards.map(({ id }) => id),
    withAuth: false,
    publicFleetBookingSlug: bookingPage?.slug,
  });
  return { vehicleCards, isLoadingVehicleTypes: enabled && bookingPage === null, fit };
}
