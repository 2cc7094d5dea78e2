import { hasValidCoordinates, isAreaPrecisionLocation, missingAddressPart, type PlaceSuggestion } from "#app/runtime";
import { emptyStopContact, type OrderStop, type StopType } from "./order-stop";

/** What a stop knows of where it is. */
export type StopPlace = Pick<
  OrderStop,
  "address" | "latitude" | "longitude" | "locationPrecision" | "missingPart" | "googlePlaceId" | "placeName"
>;

/** The stop without its place. Contact, time window and customer stay. */
export function withoutPlace(stop: OrderStop): OrderStop {
  const {
    latitude: _latitude,
    longitude: _longitude,
    locationPrecision: _precision,
    missingPart: _missingPart,
    googlePlaceId: _placeId,
    placeName: _placeName,
    ...kept
  } = stop;
  return { ...kept, address: "" };
}

/** The stop at another place. Its customer stays; a place that was saved for him is another one. */
export function withPlace(stop: OrderStop, place: StopPlace): OrderStop {
  const { crm, ...others } = withoutPlace(stop);
  if (!crm) return { ...others, ...place };
  const { crmPlaceId: _id, crmPlaceLabel: _label, crmAddressId: _addressId, ...customer } = crm;
  return { ...others, ...place, ...(Object.keys(customer).length > 0 && { crm: customer }) };
}

/** A saved or recent place, with the contact that belongs to it unless the stop has one already. */
export function withSuggestion(stop: OrderStop, suggestion: PlaceSuggestion): OrderStop {
  const { name = "", phone = "", details = "" } = stop.deliveryInfo ?? {};
  const hasContact = !stop.hasSuggestedContact && [name, phone, details].some((text) => text.trim());
  const isCompany = suggestion.source === "saved" && suggestion.savedKind === "custom";
  const placed = withPlace(stop, {
    address: suggestion.address,
    ...suggestion.coordinates,
    ...(isCompany && { placeName: suggestion.title }),
  });
  return {
    ...placed,
    ...(suggestion.contact &&
      !hasContact && { deliveryInfo: { ...emptyStopContact(), ...suggestion.contact }, hasSuggestedContact: true }),
    ...(suggestion.source === "saved" && { crm: { ...placed.crm, ...suggestion.crm } }),
  };
}

/** Whether the stop's address is a place that the map knows. */
export const isStopLocated = (stop: OrderStop): boolean => stop.address.trim() !== "" && hasValidCoordinates(stop);

/** Whether the stop is only a town or a street yet, where no driver finds the door. */
export const isStopArea = (stop: OrderStop): boolean =>
  hasValidCoordinates(stop) &&
  isAreaPrecisionLocation({ ...stop, locationPrecision: stop.locationPrecision === "area" ? "area" : "point" });

/** What an address that is only an area lacks. */
export const missingStopPart = ({ address, missingPart }: OrderStop) =>
  missingAddressPart({
    address,
    ...((missingPart === "houseNumber" || missingPart === "street") && { missingPart }),
  });

const typeAt = (index: number, count: number): StopType =>
  index === 0 ? "pickup" : index === count - 1 ? "dropoff" : "stop";

/** The stops of a list that has become longer or shorter, each with the role of its position. */
export function retypeStops(stops: readonly OrderStop[]): OrderStop[] {
  return stops.map((stop, index) => {
    const type = typeAt(index, stops.length);
    if (stop.type === type) return stop;
    const { activity: _, ...moved } = stop;
    return { ...moved, type };
  });
}

/** A new stop before the drop-off. */
export function insertStop(stops: readonly OrderStop[], id: string): OrderStop[] {
  const added: OrderStop = { id, type: "stop", address: "", deliveryInfo: emptyStopContact() };
  return retypeStops([...stops.slice(0, -1), added, ...stops.slice(-1)]);
}

/** An order always keeps its first and last stop: these only lose their address. */
export function removeStop(stops: readonly OrderStop[], index: number): OrderStop[] {
  const isEnd = index === 0 || index === stops.length - 1;
  return isEnd
    ? stops.map((stop, position) => (position === index ? withoutPlace(stop) : stop))
    : retypeStops(stops.filter((_, position) => position !== index));
}

/** A stop whose spot was pointed out on the map. */
export function withExactSpot(
  stop: OrderStop,
  spot: { address: string; latitude: number; longitude: number },
): OrderStop {
  const { missingPart: _missingPart, googlePlaceId: _placeId, ...kept } = stop;
  return { ...kept, ...spot, locationPrecision: "point" };
}
