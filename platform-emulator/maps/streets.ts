import type { Point } from "../geo/route-length";
import { between, distance, type Spot, shareAlong } from "../map-frame/plane";
import { cornerNear, pointAt, spotAt, theGround } from "./ground";
import { SITES, slug, TOWNS, type Town } from "./towns";
import { isWet } from "./water";

/** A street follows the sides of the town's blocks. */
export type Street = {
  id: string;
  name: string;
  postalCode: string;
  town: Town;
  /** A house that lies at a corner, from where the street runs both ways. */
  anchor: { number: number; point: Point };
  lastNumber: number;
};

const STREET_NAMES =
  `Ahornallee,Am Güterbahnhof,Am Wasserturm,Bachstraße,Bahnhofstraße,Birkenweg,Brückenstraße,Brunnenweg,
Feldstraße,Gartenstraße,Gewerbepark,Hafenstraße,Hauptstraße,Industriestraße,Kastanienweg,Lindenallee,Marktstraße,
Mühlenweg,Ringstraße,Rosenstraße,Schulstraße,Speicherstraße,Uferstraße,Werkstraße`
    .split(",")
    .map((name) => name.trim());

const LAST_NUMBER = 160;
/** Between two corners. */
const NUMBERS_PER_SIDE = 40;
const MAX_SIDES_BACK = 8;

/** A number from 0 to 1 that is always the same for a text. */
export function shareOf(text: string): number {
  let hash = 2_166_136_261;
  for (const letter of text) hash = Math.imul(hash ^ (letter.codePointAt(0) ?? 0), 16_777_619);
  // The last letters alone would change only the lowest digits.
  hash = Math.imul(hash ^ (hash >>> 15), 2_246_822_507);
  return ((hash ^ (hash >>> 13)) >>> 0) / 2 ** 32;
}

/** A street that begins somewhere in the town, always at the same corner. */
export function inventStreet(town: Town, name: string, typedCode?: string): Street {
  const key = `${town.id} ${name}`;
  const [turn, away] = [shareOf(key), Math.sqrt(shareOf(`${key} distance`)) * town.radiusKm * 0.7];
  const { x, y } = spotAt(town);
  const direction = turn * 2 * Math.PI;
  return {
    // What somebody has typed is known by its id alone.
    id: `${town.id}.${typedCode === undefined ? slug(name) : `${name}, ${typedCode}`}`,
    name,
    // Each postal code has its side of the town. What somebody types without one mostly lies in the centre.
    postalCode:
      typedCode || town.postalCodes[typedCode === undefined ? Math.floor(turn * town.postalCodes.length) : 0] || "",
    town,
    anchor: { number: 1, point: pointAt({ x: x + Math.cos(direction) * away, y: y + Math.sin(direction) * away }) },
    lastNumber: LAST_NUMBER,
  };
}

/** The streets on which the companies of the seed lie, running through their doors. */
const known = SITES.map(({ street, postalCode, city, latitude, longitude }): Street => {
  const { name, number = 1 } = splitStreet(street);
  const town = TOWNS.find((entry) => entry.name === city) ?? (TOWNS[0] as Town);
  const anchor = { number, point: { latitude, longitude } };
  return { id: `${town.id}.${slug(name)}`, name, postalCode, town, anchor, lastNumber: number + LAST_NUMBER };
});

export const STREETS: readonly Street[] = [
  ...new Map(
    [...TOWNS.flatMap((town) => STREET_NAMES.map((name) => inventStreet(town, name))), ...known].map((entry) => [
      entry.id,
      entry,
    ]),
  ).values(),
];

/** "Dürener Straße 174" as street and number. */
export function splitStreet(text: string): { name: string; number?: number } {
  const [, name, number] = /^(.*?)\s+(\d+)\s*[a-z]?$/i.exec(text.trim()) ?? [];
  return name ? { name, number: Number(number) } : { name: text.trim() };
}

/** A corner of a street and the house number that it has reached there. */
export type StreetCorner = { corner: number; spot: Spot; number: number };

const corners = new Map<string, StreetCorner[]>();

/** So many corners further on, as straight in a direction as the blocks let one walk. */
function walk(start: number, direction: number, sides: number): number[] {
  const { streets, isStreetCorner, spotOf } = theGround();
  const walked = [start];
  while (walked.length <= sides) {
    const last = walked.at(-1) ?? start;
    const from = spotOf(last);
    const turn = (corner: number) => {
      const { x, y } = spotOf(corner);
      return -Math.cos(Math.atan2(y - from.y, x - from.x) - direction);
    };
    const [next] = streets
      .neighboursOf(last)
      .filter((corner) => !walked.includes(corner) && isStreetCorner(corner) && !isWet(from, spotOf(corner)))
      .sort((one, other) => turn(one) - turn(other));
    if (next === undefined) break;
    walked.push(next);
  }
  return walked.slice(1);
}

/** The corners that a street runs along, from its first house on. */
export function streetCorners(street: Street): readonly StreetCorner[] {
  const known = corners.get(street.id);
  if (known) return known;
  const { number, point } = street.anchor;
  const direction = shareOf(`${street.id} direction`) * 2 * Math.PI;
  const start = cornerNear(spotAt(point));
  const back = walk(start, direction + Math.PI, Math.min(Math.round(number / NUMBERS_PER_SIDE), MAX_SIDES_BACK));
  const ahead = walk(start, direction, (street.lastNumber - number) / NUMBERS_PER_SIDE);
  const found = [
    ...back.map((corner, index) => ({ corner, number: number - ((number - 1) * (index + 1)) / back.length })).reverse(),
    { corner: start, number },
    ...ahead.map((corner, index) => ({ corner, number: number + NUMBERS_PER_SIDE * (index + 1) })),
  ].map((entry) => ({ ...entry, spot: theGround().spotOf(entry.corner) }));
  corners.set(street.id, found);
  return found;
}

export function houseAt(street: Street, number: number): Point {
  const all = streetCorners(street);
  const index = all.findIndex((corner) => corner.number >= number);
  const [from, to] = [all[index - 1], all[index] ?? all.at(-1)];
  if (!to) return street.anchor.point;
  return pointAt(from ? between(from.spot, to.spot, (number - from.number) / (to.number - from.number)) : to.spot);
}

/** The house that is nearest to a point, and how far it is away. */
export function nearestHouse(point: Point): { street: Street; number: number; distanceKm: number } | undefined {
  const spot = spotAt(point);
  let nearest: { street: Street; number: number; distanceKm: number } | undefined;
  for (const street of STREETS) {
    // Nobody looks for a house in the next town.
    if (distance(spotAt(street.town), spot) > 2 * street.town.radiusKm + 5) continue;
    const all = streetCorners(street);
    for (const [index, to] of all.entries()) {
      const from = all[index - 1] ?? to;
      const share = shareAlong(from.spot, to.spot, spot);
      const distanceKm = distance(between(from.spot, to.spot, share), spot);
      if (distanceKm >= (nearest?.distanceKm ?? Number.POSITIVE_INFINITY)) continue;
      nearest = { street, number: Math.round(from.number + (to.number - from.number) * share), distanceKm };
    }
  }
  return nearest;
}
