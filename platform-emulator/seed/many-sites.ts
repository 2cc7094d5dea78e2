/*
 * Generates business sites near the depot without any randomness: trade, family name, street and
 * house number all follow from the index, so the same count gives the same list.
 */
import { straightDistance } from "../geo/route-length";
import { houseAt, STREETS } from "../maps/streets";
import type { GoodsKind } from "./goods";
import { DEPOT, type Site } from "./sites";

const TRADES: [trade: string, goods: GoodsKind][] = [
  ["Elektrotechnik", "electrical"],
  ["Leuchtenhaus", "electrical"],
  ["Tischlerei", "wood"],
  ["Zimmerei", "wood"],
  ["Praxisbedarf", "medical"],
  ["Apotheke", "medical"],
  ["Möbelhaus", "furniture"],
  ["Polsterei", "furniture"],
  ["Fliesenhandel", "tiles"],
  ["Baustoffe", "tiles"],
  ["Bäckerei", "food"],
  ["Feinkost", "food"],
  ["Getränkehandel", "food"],
  ["Buchhandlung", "paper"],
  ["Druckerei", "paper"],
  ["Gärtnerei", "garden"],
  ["Baumschule", "garden"],
  ["Schlosserei", "metal"],
  ["Maschinenbau", "metal"],
  ["Fahrradhaus", "metal"],
  ["Schneiderei", "textiles"],
  ["Modehaus", "textiles"],
  ["Raumausstattung", "textiles"],
  ["Küchenstudio", "kitchen"],
  ["Holzhandel", "wood"],
];

const split = (text: string) => text.split(" ");
const FIRST_PARTS = split(
  "Ahren Birken Dorn Eichen Falken Grün Hasel Immen Klee Linden Moor Nebel Oster Quell Rosen Silber Tannen Ulmen Wiesen Ziegel",
);
const LAST_PARTS = split("au beck brink egge feld hagen horst kamp mark stett");

const REACH_METERS = 70_000;

/** So many businesses around the fleet's depot, each with a name and an address of its own. */
export function manySites(count: number): Site[] {
  const streets = STREETS.filter(({ town }) => straightDistance(town, DEPOT) < REACH_METERS);
  return Array.from({ length: count }, (_, index): Site => {
    const [trade, goods] = TRADES[index % TRADES.length] as (typeof TRADES)[number];
    const name = Math.floor(index / TRADES.length);
    // The first part changes fastest, then the last part. Index 530 gives trade 5 and name 21, so
    // "Apotheke Birkenbeck". 25 trades, 20 first parts and 10 last parts make 5000 different
    // names; a higher count needs more parts.
    const family = `${FIRST_PARTS[name % FIRST_PARTS.length]}${LAST_PARTS[Math.floor(name / FIRST_PARTS.length)]}`;
    // Steps of 7 spread neighbouring indexes over the list and still reach each street once per
    // round, unless the number of streets is a multiple of 7.
    const street = streets[(index * 7) % streets.length] as (typeof streets)[number];
    // Each round adds 9 while the remainder adds at most 7, so rounds never share a number: 1 to
    // 8, then 10 to 17.
    const number = 1 + Math.floor(index / streets.length) * 9 + (index % 8);
    return {
      name: `${trade} ${family}`,
      street: `${street.name} ${number}`,
      postalCode: street.postalCode,
      city: street.town.name,
      ...houseAt(street, number),
      goods,
    };
  });
}
