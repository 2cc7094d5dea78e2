import { type Point, straightDistance } from "../geo/route-length";
import { SITES, slug, TOWNS, type Town } from "./towns";

/** A street runs straight from house number 1 on. */
export type Street = {
  id: string;
  name: string;
  postalCode: string;
  town: Town;
  start: Point;
  /** How far each house number leads on. */
  step: Point;
  lastNumber: number;
};

const STREET_NAMES =
  `Ahornallee,Am Güterbahnhof,Am Wasserturm,Bachstraße,Bahnhofstraße,Birkenweg,Brückenstraße,Brunnenweg,
Feldstraße,Gartenstraße,Gewerbepark,Hafenstraße,Hauptstraße,Industriestraße,Kastanienweg,Lindenallee,Marktstraße,
Mühlenweg,Ringstraße,Rosenstraße,Schulstraße,Speicherstraße,Uferstraße,Werkstraße`
    .split(",")
    .map((name) => name.trim());

const METERS_PER_DEGREE = 111_320;
const METERS_PER_NUMBER = 9;
const LAST_NUMBER = 160;

/** The point that lies so many metres from another one in a direction. */
export function pointFrom({ latitude, longitude }: Point, meters: number, direction: number): Point {
  const scale = Math.cos((latitude * Math.PI) / 180);
  return {
    latitude: latitude + (meters * Math.cos(direction)) / METERS_PER_DEGREE,
    longitude: longitude + (meters * Math.sin(direction)) / (METERS_PER_DEGREE * scale),
  };
}

/** A number from 0 to 1 that is always the same for a text. */
export function shareOf(text: string): number {
  let hash = 2_166_136_261;
  for (const letter of text) hash = Math.imul(hash ^ (letter.codePointAt(0) ?? 0), 16_777_619);
  // The last letters alone would change only the lowest digits.
  hash = Math.imul(hash ^ (hash >>> 15), 2_246_822_507);
  return ((hash ^ (hash >>> 13)) >>> 0) / 2 ** 32;
}

/** Towns are laid out in blocks, each town turned its own way. */
const BLOCK_METERS = 300;
const gridDirection = (town: Town) => (shareOf(`${town.id} grid`) * Math.PI) / 2;

function streetAt(town: Town, name: string, postalCode: string, anchor: Point, anchorNumber: number): Street {
  const id = `${town.id}.${slug(name)}`;
  const direction = gridDirection(town) + Math.floor(shareOf(`${id} direction`) * 4) * (Math.PI / 2);
  const start = pointFrom(anchor, -METERS_PER_NUMBER * (anchorNumber - 1), direction);
  const next = pointFrom(start, METERS_PER_NUMBER, direction);
  const step = { latitude: next.latitude - start.latitude, longitude: next.longitude - start.longitude };
  return { id, name, postalCode, town, start, step, lastNumber: Math.max(LAST_NUMBER, anchorNumber + 20) };
}

const invented = TOWNS.flatMap((town) =>
  STREET_NAMES.map((name) => {
    const key = `${town.id} ${name}`;
    const blocks = (town.radiusKm * 800) / BLOCK_METERS;
    const [turn, distance] = [shareOf(key), shareOf(`${key} distance`) * blocks];
    // It begins at a corner.
    const corner = {
      ahead: Math.round(Math.cos(turn * 2 * Math.PI) * distance),
      aside: Math.round(Math.sin(turn * 2 * Math.PI) * distance),
    };
    const along = gridDirection(town);
    const start = pointFrom(
      pointFrom(town, corner.ahead * BLOCK_METERS, along),
      corner.aside * BLOCK_METERS,
      along + Math.PI / 2,
    );
    // Each postal code has its side of the town.
    const postalCode = town.postalCodes[Math.floor(turn * town.postalCodes.length)] ?? "";
    return streetAt(town, name, postalCode, start, 1);
  }),
);

/** The streets on which the companies of the seed lie, running through their doors. */
const known = SITES.map(({ street, postalCode, city, latitude, longitude }) => {
  const { name, number } = splitStreet(street);
  const town = TOWNS.find((entry) => entry.name === city) ?? (TOWNS[0] as Town);
  return streetAt(town, name, postalCode, { latitude, longitude }, number ?? 1);
});

export const STREETS: readonly Street[] = [
  ...new Map([...invented, ...known].map((entry) => [entry.id, entry])).values(),
];

/** "Dürener Straße 174" as street and number. */
export function splitStreet(text: string): { name: string; number?: number } {
  const [, name, number] = /^(.*?)\s+(\d+)\s*[a-z]?$/i.exec(text.trim()) ?? [];
  return name ? { name, number: Number(number) } : { name: text.trim() };
}

export const houseAt = ({ start, step }: Street, number: number): Point => ({
  latitude: start.latitude + step.latitude * (number - 1),
  longitude: start.longitude + step.longitude * (number - 1),
});

/** The house that is nearest to a point, and how far it is away. */
export function nearestHouse(point: Point): { street: Street; number: number; distanceMeters: number } | undefined {
  let nearest: { street: Street; number: number; distanceMeters: number } | undefined;
  for (const street of STREETS) {
    // Streets further away than half a degree can't win.
    if (Math.abs(street.start.latitude - point.latitude) > 0.5) continue;
    const number = numberNear(street, point);
    const distanceMeters = straightDistance(point, houseAt(street, number));
    if (distanceMeters < (nearest?.distanceMeters ?? Number.POSITIVE_INFINITY)) {
      nearest = { street, number, distanceMeters };
    }
  }
  return nearest;
}

function numberNear({ start, step, lastNumber }: Street, point: Point): number {
  const scale = Math.cos((start.latitude * Math.PI) / 180) ** 2;
  const along =
    (point.latitude - start.latitude) * step.latitude + (point.longitude - start.longitude) * step.longitude * scale;
  const length = step.latitude ** 2 + step.longitude ** 2 * scale;
  return Math.min(lastNumber, Math.max(1, Math.round(along / length) + 1));
}
