import { type GeocodeAnswer, isCountryCode, parseAddressComponents } from "#app/runtime";

export type CheckedAddress = { street: string; postalCode: string; city: string; country: string; placeId?: string };

/** What the map says of an address that somebody typed. */
export type AddressValidationResult =
  /** The platform has no key for the map: nothing can be said against the address. */
  | { status: "missing_api_key" }
  | { status: "unresolved" }
  | { status: "missing_house_number"; route: string }
  | { status: "valid"; address: CheckedAddress };

export type AddressIssue = "unresolved" | "missing_house_number";

export function classifyGeocodeResult(answer: GeocodeAnswer): AddressValidationResult {
  if (answer.status === "REQUEST_DENIED" && answer.error_message?.includes("Missing Google Maps API key")) {
    return { status: "missing_api_key" };
  }
  const place = answer.result ?? answer.results?.[0];
  // "Lindenallee 12" alone may be anywhere.
  const towns = new Set(answer.results?.map((found) => parseAddressComponents(found.address_components).city));
  if (answer.status !== "OK" || !place || towns.size > 1) return { status: "unresolved" };

  const { route, streetNumber, street, postalCode, city, country } = parseAddressComponents(place.address_components);
  if (route && !streetNumber) return { status: "missing_house_number", route };
  if (!street || !postalCode || !city || !country) return { status: "unresolved" };
  const placeId = place.place_id || undefined;
  return { status: "valid", address: { street, postalCode, city, country, ...(placeId && { placeId }) } };
}

const NUMBER = String.raw`\d+[a-z]?(?:\s*[-–/]\s*\d+[a-z]?)?`;
const numberAtEnd = new RegExp(String.raw`(?:^|[\s:#])${NUMBER}$`);
const numberAtStart = new RegExp(String.raw`^${NUMBER}\s+\p{L}`, "u");

const normalized = (text: string) => text.normalize("NFKC").toLowerCase().replace(/\s+/g, " ").trim();

type TypedAddress = Partial<Record<"street" | "postalCode" | "city" | "country", string>>;

/** What is wrong with an address that the map did not confirm. It knows not every house, so a complete address counts. */
export function localAddressIssue(typed: TypedAddress, result: AddressValidationResult): AddressIssue | undefined {
  let street = normalized(typed.street ?? "");
  // A street's own name may end in a number, which is not the house's.
  if (result.status === "missing_house_number") street = street.replace(normalized(result.route), () => "").trim();
  if (!numberAtEnd.test(street) && !numberAtStart.test(street)) return "missing_house_number";
  const isComplete = typed.postalCode?.trim() && typed.city?.trim();
  return isComplete && isCountryCode((typed.country ?? "").trim().toUpperCase()) ? undefined : "unresolved";
}

export const addressIssueMessage = (
  issue: AddressIssue,
  texts: { missingHouseNumber: string; unableToVerify: string },
): string => (issue === "missing_house_number" ? texts.missingHouseNumber : texts.unableToVerify);
