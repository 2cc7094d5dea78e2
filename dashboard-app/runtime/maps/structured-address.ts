/*
 * Reads the typed components of a place into named parts, leaving undefined whatever is missing,
 * blank or not text.
 */
import { isPlainObject } from "../format/organization-metadata";

export type StructuredAddress = {
  /** Route and number as they are written on an envelope. */
  street?: string;
  route?: string;
  streetNumber?: string;
  postalCode?: string;
  city?: string;
  country?: string;
};

/**
 * Listed by preference: a "locality" wins over the later types, wherever it stands among the
 * components.
 */
const CITY_TYPES = ["locality", "postal_town", "administrative_area_level_3", "administrative_area_level_2"];

/** The parts of an address as the maps service tells them. */
export function parseAddressComponents(components: unknown): StructuredAddress {
  const records = Array.isArray(components) ? components.filter(isPlainObject) : [];
  const part = (type: string, name: "long_name" | "short_name" = "long_name"): string | undefined => {
    // The first component with the type is used, even if its name turns out blank.
    const value = records.find(({ types }) => Array.isArray(types) && types.includes(type))?.[name];
    return (typeof value === "string" && value.trim()) || undefined;
  };
  // "Ring" and "1" become the street "Ring 1"; one of them alone stands without a space.
  const route = part("route");
  const streetNumber = part("street_number");
  return {
    street: [route, streetNumber].filter(Boolean).join(" ") || undefined,
    route,
    streetNumber,
    postalCode: part("postal_code"),
    city: CITY_TYPES.map((type) => part(type)).find(Boolean),
    country: part("country", "short_name"),
  };
}
