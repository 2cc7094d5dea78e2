import { type Point, straightDistance } from "../geo/route-length";
import { COMPANIES, type Place, pointOf } from "./place";
import { inventStreet, nearestHouse, STREETS } from "./streets";
import { plain, TOWNS, type Town } from "./towns";

export type PlaceKinds = "all" | "geocode" | "regions";

type Entry = { place: Place; words: string[] /** Those of its own name, which count more. */; names: string[] };

const wordsOf = (text: string) => {
  // Both ways to write an umlaut without one: "dusseldorf" and "duesseldorf".
  const spelled = text.toLowerCase().replace(/[äöü]/g, (letter) => ({ ä: "ae", ö: "oe", ü: "ue" })[letter] ?? letter);
  return [...new Set(`${plain(text)} ${plain(spelled)}`.split(/[^a-z\d]+/).filter(Boolean))];
};

const townWords = ({ name, englishName }: Town) => wordsOf(`${name} ${englishName}`);

const entries: Entry[] = [
  ...TOWNS.map((town) => ({ place: { town }, words: [], names: townWords(town) })),
  ...COMPANIES.map((place) => ({
    place,
    words: [...wordsOf(place.street?.name ?? ""), ...townWords(place.town)],
    names: wordsOf(place.company ?? ""),
  })),
  ...STREETS.map((street) => ({
    place: { town: street.town, street },
    words: townWords(street.town),
    names: wordsOf(street.name),
  })),
];

type Query = { words: string[]; postalCode?: string; houseNumber?: number };

function parseQuery(text: string): Query {
  // "Str." stands for "Straße" in most typed addresses.
  const words = plain(text)
    .replace(/str(\.|\b)/g, "strasse ")
    .split(/[^a-z\d]+/)
    .filter((word) => word && !["deutschland", "germany", "de"].includes(word));
  const isNumber = (word: string) => /^\d{1,4}[a-z]?$/.test(word);
  return {
    words: words.filter((word) => !/^\d/.test(word)),
    postalCode: words.find((word) => /^\d{5}$/.test(word)),
    houseNumber: Number.parseInt(words.find(isNumber) ?? "", 10) || undefined,
  };
}

/** Finds places by what somebody has typed so far, best first. */
export function searchPlaces(
  text: string,
  { kinds = "all", near, limit = 5 }: { kinds?: PlaceKinds; near?: Point; limit?: number } = {},
): Place[] {
  const query = parseQuery(text);
  if (query.words.length === 0 && !query.postalCode) return [];
  const found = entries
    .filter(({ place }) => !(place.street && kinds === "regions") && !(place.company && kinds === "geocode"))
    .flatMap((entry) => {
      const score = scoreOf(entry, query);
      if (score === undefined) return [];
      const distanceKm = near ? straightDistance(near, pointOf(entry.place)) / 1000 : 0;
      return { place: withNumber(entry.place, query), score: score - Math.min(distanceKm / 50, 4) };
    })
    .sort((one, other) => other.score - one.score)
    .slice(0, limit)
    .map(({ place }) => place);
  if (kinds === "regions" || (found.length > 0 && !query.postalCode)) return found;
  // "Markt 1, 53111 Bonn" is neither in the Marktstraße nor in another part of the town.
  const houses = inventHouse(text).filter(({ street: written }) =>
    found.every(({ street }) => street?.name !== written?.name || street?.postalCode !== written?.postalCode),
  );
  return [...houses, ...found].slice(0, limit);
}

/** "Marienplatz 1, München": in a town that the map knows, every street with a number is found. */
function inventHouse(text: string): Place[] {
  const [, typed = "", number, rest = ""] = /^\s*(\D{3,}?)\s+(\d{1,4})\s?[a-z]?[\s,]+(.+)$/i.exec(text) ?? [];
  const [place] = searchPlaces(rest, { kinds: "regions", limit: 1 });
  const name = typed
    .replace(/str(\.|$)/i, (short) => (short.startsWith("S") ? "Straße" : "straße"))
    .replace(/^\p{L}|(?<!\p{L})\p{L}(?=\p{L}{3})/gu, (letter) => letter.toUpperCase());
  const typedCode = /\b\d{5}\b/.exec(rest)?.[0] ?? "";
  return place ? [{ town: place.town, street: inventStreet(place.town, name, typedCode), number: Number(number) }] : [];
}

/** How well an entry fits; nothing when some word has no place in it. */
function scoreOf({ place, words, names }: Entry, { words: typed, postalCode }: Query): number | undefined {
  let score = place.street ? 0 : 2;
  for (const word of typed) {
    if (names.includes(word)) score += 4;
    else if (names.some((name) => name.startsWith(word))) score += 3;
    else if (words.some((name) => name.startsWith(word))) score += 1;
    // "Dürenerstraße" is the "Dürener Straße".
    else if (names.length > 1 && names.join("").startsWith(word)) score += 3;
    else return undefined;
  }
  if (!postalCode) return score;
  if (place.street?.postalCode === postalCode) return score + 3;
  // People mistake the last digits; the first two tell the region.
  return place.town.postalCodes.some((code) => code.slice(0, 2) === postalCode.slice(0, 2)) ? score : undefined;
}

const withNumber = (place: Place, { houseNumber }: Query): Place =>
  place.street && !place.company && houseNumber && houseNumber <= place.street.lastNumber
    ? { ...place, number: houseNumber }
    : place;

/** The place that an address means. An unknown street without a number leads to its town. */
export function geocode(address: string): Place | undefined {
  const [exact] = searchPlaces(address, { limit: 1 });
  if (exact) return exact;
  const [town] = address
    .split(",")
    .reverse()
    .flatMap((part) => searchPlaces(part, { kinds: "regions", limit: 1 }));
  return town;
}

/** The places that an address may mean: of a street that several towns have, one in each. */
export function geocodeMatches(address: string): Place[] {
  const best = geocode(address);
  if (!best?.street) return best ? [best] : [];
  const others = searchPlaces(address, { kinds: "geocode" }).filter(
    ({ street, town }) => street?.name === best.street?.name && town !== best.town,
  );
  return [best, ...others];
}

const STREET_REACH_KM = 2.5;
const TOWN_REACH_METERS = 60_000;

/** The address at a point: a house, else the town around. */
export function reverseGeocode(point: Point): Place | undefined {
  const house = nearestHouse(point);
  if (house && house.distanceKm < STREET_REACH_KM) {
    return { town: house.street.town, street: house.street, number: house.number };
  }
  const distance = (town: Town) => straightDistance(point, town);
  const town = [...TOWNS].sort((one, other) => distance(one) - distance(other))[0];
  return town && distance(town) < TOWN_REACH_METERS ? { town } : undefined;
}
