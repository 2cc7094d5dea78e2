/*
 * Flattens a place record from the maps service into the address that a picker hands on, keeping
 * the predicted place id when the record has none.
 */
import type { PlaceRecord } from "./maps-client";
import { parseAddressComponents } from "./structured-address";

/** An address that somebody has picked from the places offered; parts that it lacks are empty. */
export type PickedAddress = {
  street: string;
  streetNumber?: string;
  postalCode: string;
  city: string;
  country: string;
  formattedAddress?: string;
  placeId: string;
  /**
   * Latitude and longitude are set together or not at all.
   */
  latitude?: number;
  longitude?: number;
};

export function toPickedAddress(place: PlaceRecord, predictedPlaceId: string): PickedAddress {
  const parts = parseAddressComponents(place.address_components);
  // Missing required parts become empty strings here, while the street number stays undefined and
  // its key is then left out.
  const { street = "", streetNumber, postalCode = "", city = "", country = "" } = parts;
  const { lat, lng } = place.geometry?.location ?? {};
  return {
    street,
    postalCode,
    city,
    country,
    placeId: place.place_id || predictedPlaceId,
    ...(streetNumber && { streetNumber }),
    ...(place.formatted_address && { formattedAddress: place.formatted_address }),
    ...(typeof lat === "number" && typeof lng === "number" && { latitude: lat, longitude: lng }),
  };
}
