import type { Point } from "../geo/route-length";
import { pointFrom, shareOf } from "./streets";
import { TOWNS } from "./towns";

/** Motorways as the towns that they join, in their order. */
const MOTORWAYS =
  `kiel hamburg bremen osnabruck munster dortmund wuppertal koln bonn koblenz mainz mannheim karlsruhe freiburg-im-breisgau
hamburg hannover kassel frankfurt-am-main mannheim stuttgart ulm augsburg munchen
hannover braunschweig magdeburg berlin dresden
rostock berlin leipzig nurnberg munchen
aachen koln leverkusen dusseldorf duisburg essen bochum dortmund bielefeld hannover
koln frankfurt-am-main wurzburg nurnberg regensburg
kassel erfurt leipzig dresden
dortmund kassel
monchengladbach dusseldorf wuppertal
essen gelsenkirchen munster
wiesbaden mainz frankfurt-am-main
saarbrucken mannheim
hamburg berlin`
    .split("\n")
    .map((line) => line.split(" "));

/** A line with the bends of a road that goes round hills and villages. */
function bend(from: Point, to: Point, key: string, depth = 4): Point[] {
  if (depth === 0) return [from, to];
  const middle = { latitude: (from.latitude + to.latitude) / 2, longitude: (from.longitude + to.longitude) / 2 };
  const direction = Math.atan2(to.longitude - from.longitude, to.latitude - from.latitude) + Math.PI / 2;
  const length = Math.hypot(to.latitude - from.latitude, to.longitude - from.longitude) * 111_320;
  const over = pointFrom(middle, (shareOf(`${key} ${depth}`) - 0.5) * 0.16 * length, direction);
  return [...bend(from, over, `${key} a`, depth - 1), ...bend(over, to, `${key} b`, depth - 1).slice(1)];
}

const findTown = (id: string) => {
  const town = TOWNS.find((entry) => entry.id === id);
  if (!town) throw new Error(`No town ${id} on the map`);
  return town;
};

export const MOTORWAY_PATHS: readonly Point[][] = MOTORWAYS.flatMap((ids) =>
  ids.slice(1).map((id, index) => {
    const before = ids[index] ?? id;
    return bend(findTown(before), findTown(id), `${before} ${id}`);
  }),
);
