export type Coordinates = { latitude: number; longitude: number };

/** Whether coordinates are those of a house or stand for a whole street, town or region. */
export type PlacePrecision = "point" | "area";
/** What an address lacks before a driver can find it. */
export type MissingAddressPart = "houseNumber" | "street";

/** A stop's place as order forms hold it. */
export type PlannedLocation = Coordinates & {
  id: string;
  address: string;
  locationPrecision: PlacePrecision;
  missingPart?: MissingAddressPart;
  googlePlaceId?: string;
};

const AREA_TYPES = new Set([
  "locality",
  "postal_code",
  "postal_code_prefix",
  "postal_town",
  "country",
  "political",
  "neighborhood",
  "route",
  "sublocality",
]);
const AREA_LEVEL = /^(?:administrative_area|sublocality)_level_/;
const GERMANY = /,\s*(?:Germany|Deutschland)$/i;

export function placePrecisionOfTypes(types: readonly string[]): PlacePrecision {
  return types.some((type) => AREA_TYPES.has(type) || AREA_LEVEL.test(type)) ? "area" : "point";
}

export function missingAddressPartOfTypes(types: readonly string[]): MissingAddressPart | undefined {
  if (placePrecisionOfTypes(types) === "point") return undefined;
  return types.includes("route") ? "houseNumber" : "street";
}

export const stripGermanyCountrySuffix = (address: string): string => address.replace(GERMANY, "");

/** An address as lists and maps show it: without the own country, and without the district after a town's name. */
export function normalizeDisplayAddress(address: string): string {
  return stripGermanyCountrySuffix(address.trim()).replace(/(\d{5} [^,]+?)-Bezirk[^,]*/, "$1");
}

/** An address in two lines. */
export function splitDisplayAddress(address: string | null | undefined): { street: string; locality?: string } {
  const parts = normalizeDisplayAddress(address ?? "")
    .split(",")
    .map((part) => part.trim())
    .filter(Boolean);
  if (parts.length > 1 && /^(?:germany|deutschland|de)$/i.test(parts.at(-1) ?? "")) parts.pop();
  const [street = "", ...others] = parts;
  return others.length > 0 ? { street, locality: others.join(", ") } : { street };
}

const POSTCODE = /^\d{4,5}\s+/;

/**
 * The town of an address's second line: "50667 Köln" is "Köln". Lists leave out the postcode, which only drivers need.
 * Before it may stand the street, when the first line names a gate or a company.
 */
export function townOf(locality: string): string {
  const parts = locality.split(",").map((part) => part.trim());
  return (parts.find((part) => POSTCODE.test(part)) ?? parts[0] ?? "").replace(POSTCODE, "");
}

/** Whether a place is known at all: 0 and 0 stand for a missing one. */
export function hasValidCoordinates<Place extends { latitude?: number | null; longitude?: number | null }>(
  location: Place | null | undefined,
): location is Place & Coordinates {
  const { latitude, longitude } = location ?? {};
  if (typeof latitude !== "number" || typeof longitude !== "number") return false;
  return Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180 && (latitude !== 0 || longitude !== 0);
}

/** Whether somebody still has to say where exactly within a town or street the stop is. */
export function isAreaPrecisionLocation(
  location: Pick<PlannedLocation, "address" | "latitude" | "longitude" | "locationPrecision">,
): boolean {
  return location.locationPrecision === "area" && location.address.trim() !== "" && hasValidCoordinates(location);
}

/** The stop that has just become an area, so that its exact spot can be asked for. */
export function findNewAreaLocationId(
  previous: readonly PlannedLocation[],
  next: readonly PlannedLocation[],
): string | undefined {
  return next.find((location) => {
    if (!isAreaPrecisionLocation(location)) return false;
    const before = previous.find(({ id }) => id === location.id);
    return !before || !isAreaPrecisionLocation(before) || before.address !== location.address;
  })?.id;
}

export function missingAddressPart({
  address,
  missingPart,
}: Pick<PlannedLocation, "address" | "missingPart">): MissingAddressPart {
  if (missingPart) return missingPart;
  const [street = "", ...others] = stripGermanyCountrySuffix(address.trim()).split(",");
  const isStreetAlone = /\p{L}/u.test(street) && !/\d/.test(street);
  return isStreetAlone && others.some((part) => /^\d{4,5}\s/.test(part.trim())) ? "houseNumber" : "street";
}

/** A stop moved to the spot that the user has pointed at. */
export function applyPinnedLocation<Place extends PlannedLocation>(
  location: Place,
  { address, latitude, longitude }: Coordinates & { address: string },
): Place {
  const { missingPart: _missingPart, googlePlaceId: _placeId, ...kept } = location;
  return { ...kept, address, latitude, longitude, locationPrecision: "point" } as Place;
}
