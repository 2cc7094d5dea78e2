import { hasValidCoordinates, missingAddressPartOfTypes, parsePlaceDetails, requestGeocode } from "#app/runtime";
import { type CrmFormValues, parseCrmCoordinate } from "../rules/crm-form-utils";
import { writtenAddress } from "../rules/crm-record-values";

/** Nobody waits longer to save. */
const PATIENCE_MS = 3000;

/** Finds out where an address lies that was typed by hand. One that may mean several houses stays without a position. */
export async function locateCrmAddress(values: CrmFormValues): Promise<CrmFormValues> {
  const known = { latitude: parseCrmCoordinate(values.latitude), longitude: parseCrmCoordinate(values.longitude) };
  const address = values.formattedAddress.trim() || writtenAddress(values);
  if (hasValidCoordinates(known) || !address) return values;
  const country = values.country.trim();
  const answer = await requestGeocode(
    { kind: "address", address, ...(country && { country }) },
    AbortSignal.timeout(PATIENCE_MS),
  ).catch(() => undefined);
  const place = parsePlaceDetails(answer);
  const isOneHouse = answer?.results?.length === 1 && !missingAddressPartOfTypes(answer.result?.types ?? []);
  if (!place || !isOneHouse) return values;
  const { latitude, longitude } = place.coordinates;
  return { ...values, googlePlaceId: place.placeId, latitude: String(latitude), longitude: String(longitude) };
}
