import type { Point } from "../geo/route-length";
import { houseAt, inventStreet, STREETS, type Street, splitStreet } from "./streets";
import { SITES, slug, TOWNS, type Town } from "./towns";

/** What can be found on the map: a town, a street, a house, or a company at its address. */
export type Place = { town: Town; street?: Street; number?: number; company?: string };

/** A company's own name. People at home are found by their address only. */
export const COMPANIES: readonly Place[] = SITES.filter(({ goods }) => goods !== "household").flatMap((site) => {
  const { name, number } = splitStreet(site.street);
  const street = STREETS.find((entry) => entry.name === name && entry.town.name === site.city);
  return street ? { town: street.town, street, number, company: site.name } : [];
});

export function placeId({ town, street, number, company }: Place): string {
  if (company) return `company.${slug(company)}`;
  return ["place", street?.id ?? town.id, number].filter(Boolean).join(".");
}

/** The place of an id that this map has given out. */
export function findPlace(id: string): Place | undefined {
  const company = COMPANIES.find((entry) => placeId(entry) === id);
  if (company) return company;
  const [, townId, streetName, number] = /^place\.([^.]+)(?:\.(.+?))?(?:\.(\d+))?$/.exec(id) ?? [];
  const town = TOWNS.find((entry) => entry.id === townId);
  if (!town || !streetName) return town && { town };
  const [name = "", typedCode] = streetName.split(", ");
  const street =
    typedCode === undefined
      ? STREETS.find((entry) => entry.id === `${townId}.${name}`)
      : inventStreet(town, name, typedCode);
  return street && { town, street, ...(number ? { number: Number(number) } : {}) };
}

export function pointOf({ town, street, number }: Place): Point {
  if (!street) return { latitude: town.latitude, longitude: town.longitude };
  // A street as a whole is shown at its middle.
  return houseAt(street, number ?? street.lastNumber / 2);
}

/** What kind of place it is, in the words that the dashboard tells precision by. */
function typesOf({ street, number, company }: Place): string[] {
  if (company) return ["establishment", "point_of_interest"];
  if (number) return ["street_address"];
  return street ? ["route"] : ["locality", "political"];
}

const country = (language: string) => (language.startsWith("de") ? "Deutschland" : "Germany");
const nameOf = (town: Town, language: string) => (language.startsWith("de") ? town.name : town.englishName);

const houseLine = ({ street, number }: Place) => [street?.name, number].filter(Boolean).join(" ");

const townLine = ({ town, street }: Place, language: string) =>
  [street?.postalCode, nameOf(town, language)].filter(Boolean).join(" ");

/** A place as the list under an address field shows it. */
export function toPrediction(place: Place, language: string) {
  const title = place.company ?? (houseLine(place) || nameOf(place.town, language));
  const address = place.company ? `${houseLine(place)}, ${townLine(place, language)}` : townLine(place, language);
  const subtitle = place.street ? address : country(language);
  return {
    description: [title, subtitle].join(", "),
    place_id: placeId(place),
    structured_formatting: { main_text: title, secondary_text: subtitle },
    types: typesOf(place),
  };
}

/** A place with its address in parts and its position. */
export function toPlaceRecord(place: Place, language: string) {
  const { town, street, number, company } = place;
  const part = (types: string[], long: string | undefined, short = long) =>
    long ? [{ long_name: long, short_name: short, types }] : [];
  const { latitude: lat, longitude: lng } = pointOf(place);
  return {
    place_id: placeId(place),
    ...(company ? { name: company } : {}),
    formatted_address: [houseLine(place), townLine(place, language), country(language)].filter(Boolean).join(", "),
    address_components: [
      ...part(["street_number"], number?.toString()),
      ...part(["route"], street?.name),
      ...part(["locality", "political"], nameOf(town, language)),
      ...part(["administrative_area_level_1", "political"], town.state),
      ...part(["country", "political"], country(language), "DE"),
      ...part(["postal_code"], street?.postalCode),
    ],
    geometry: { location: { lat, lng } },
    types: typesOf(place),
  };
}
