import { requestGeocode } from "#app/runtime";
import { type AddressValidationResult, classifyGeocodeResult } from "./address-issue";

type AddressToCheck = { street: string; postalCode?: string; city?: string; country?: string; language: string };

/** Asks the map for an address. It never fails: a map that is out of reach must not keep anybody from registering. */
export async function validateOnboardingAddress(
  { language, ...address }: AddressToCheck,
  geocode: typeof requestGeocode = requestGeocode,
): Promise<AddressValidationResult> {
  const trimmed = (text = "") => text.trim();
  const country = trimmed(address.country);
  const town = [address.postalCode, address.city].map(trimmed);
  // A postcode without its town would lead the map astray.
  const parts = [trimmed(address.street), town[1] && town.filter(Boolean).join(" "), country];
  try {
    const answer = await geocode({
      kind: "address",
      address: parts.filter(Boolean).join(", "),
      language,
      ...(country && { country }),
    });
    return classifyGeocodeResult(answer);
  } catch {
    return { status: "unresolved" };
  }
}
