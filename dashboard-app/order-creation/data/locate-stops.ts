import { missingAddressPartOfTypes, parsePlaceDetails, placePrecisionOfTypes, requestGeocode } from "#app/runtime";
import type { OrderStop } from "../rules/order-stop";
import { isStopLocated, type StopPlace } from "../rules/stop-place";

/**
 * Finds the places of addresses that came without coordinates, by stop. One that nobody knows, or that lies in several towns,
 * stays as it was written.
 */
export async function locateStops(stops: readonly OrderStop[], language: string): Promise<Map<string, StopPlace>> {
  const unknown = stops.filter((stop) => stop.address.trim() && !isStopLocated(stop));
  const found = await Promise.all(
    unknown.map(async ({ id, address }): Promise<[string, StopPlace][]> => {
      const answer = await requestGeocode({ kind: "address", address, language }).catch(() => undefined);
      const place = parsePlaceDetails(answer);
      if (!place || (answer?.results?.length ?? 1) > 1) return [];
      const types = answer?.result?.types ?? [];
      const missingPart = missingAddressPartOfTypes(types);
      return [
        [
          id,
          {
            address: missingPart ? address : (place.address ?? address),
            ...place.coordinates,
            googlePlaceId: place.placeId,
            locationPrecision: placePrecisionOfTypes(types),
            ...(missingPart && { missingPart }),
          },
        ],
      ];
    }),
  );
  return new Map(found.flat());
}
