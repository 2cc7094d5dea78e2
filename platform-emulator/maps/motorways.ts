import { between, curveThrough, distance, type Spot } from "../map-frame/plane";
import { share } from "../map-frame/street-mesh";
import { spotAt, theGround } from "./ground";
import { TOWNS, type Town } from "./towns";
import { isInRiver } from "./water";

/** The towns that each motorway joins, in their order. */
const MOTORWAYS = `A1 hamburg bremen osnabruck munster dortmund wuppertal koln
A2 dortmund bielefeld hannover braunschweig magdeburg berlin
A3 duisburg dusseldorf leverkusen koln montabaur limburg-an-der-lahn frankfurt-am-main wurzburg nurnberg regensburg
A4 aachen duren koln overath gummersbach
A4 kassel erfurt dresden
A5 kassel giessen frankfurt-am-main mannheim karlsruhe freiburg-im-breisgau
A6 saarbrucken mannheim nurnberg
A7 kiel hamburg hannover kassel wurzburg ulm
A8 karlsruhe stuttgart ulm augsburg munchen
A9 berlin leipzig nurnberg munchen
A13 berlin dresden
A14 magdeburg leipzig dresden
A19 rostock berlin
A24 hamburg berlin
A33 osnabruck bielefeld
A40 duisburg essen bochum dortmund
A43 wuppertal bochum gelsenkirchen munster
A44 dortmund kassel
A45 dortmund hagen siegen wetzlar giessen
A46 monchengladbach dusseldorf wuppertal hagen
A57 koln dormagen neuss monchengladbach
A59 koln troisdorf bonn
A61 bonn koblenz mainz mannheim
A66 wiesbaden frankfurt-am-main
A555 koln bonn`
  .split("\n")
  .map((line) => line.split(" "));

/** The largest towns have a ring around them; the others lie beside their motorways. */
const RING_RADIUS_KM = 8;
const RING_EXITS = 16;
const BEND_KM = 28;

/** A soft line through its spots. At some of them one can leave it, to a corner of streets. */
export type Motorway = { name: string; stops: { spot: Spot; exit?: number }[] };

const townOf = (id: string): Town => {
  const town = TOWNS.find((entry) => entry.id === id);
  if (!town) throw new Error(`No town ${id} on the map`);
  return town;
};

/** A corner of the town's streets, so far from its middle. */
function cornerBeside(town: Town, direction: number, reachKm: number): number {
  const { x, y } = spotAt(town);
  return theGround().streets.nearestCorner({
    x: x + Math.cos(direction) * reachKm,
    y: y + Math.sin(direction) * reachKm,
  });
}

/** The corners at which a town is joined to its motorways: all around, or one for all of them. */
function exitsOf(town: Town): number[] {
  const isRing = town.radiusKm >= RING_RADIUS_KM;
  const corners = Array.from({ length: RING_EXITS }, (_, index) => {
    const wave = isRing ? 0.74 + 0.05 * Math.sin(index * 0.8 + town.latitude) : 0.85;
    return cornerBeside(town, (index / RING_EXITS) * 2 * Math.PI, town.radiusKm * wave);
  });
  if (isRing) return corners;
  // Where all of its motorways can meet with the least detour.
  const neighbours = MOTORWAYS.flatMap(([, ...ids]) => {
    const place = ids.indexOf(town.id);
    return place < 0 ? [] : [ids[place - 1], ids[place + 1]].flatMap((id) => (id ? spotAt(townOf(id)) : []));
  });
  const { spotOf } = theGround();
  const detour = (corner: number) => neighbours.reduce((sum, spot) => sum + distance(spotOf(corner), spot), 0);
  const dry = corners.filter((corner) => !isInRiver(spotOf(corner)));
  return [dry.reduce((best, corner) => (detour(corner) < detour(best) ? corner : best), dry[0] ?? corners[0] ?? 0)];
}

const nearestTo = (spot: Spot, corners: readonly number[]): number => {
  const { spotOf } = theGround();
  return corners.reduce((best, corner) =>
    distance(spotOf(corner), spot) < distance(spotOf(best), spot) ? corner : best,
  );
};

/** Spots between two exits, a little beside the straight line, and where there is least water. */
function bends(from: Spot, to: Spot, salt: number): Spot[] {
  const length = distance(from, to);
  const count = Math.max(1, Math.round(length / BEND_KM));
  const aside = { x: (from.y - to.y) / length, y: (to.x - from.x) / length };
  const drafts = Array.from({ length: 5 }, (_, draft) =>
    Array.from({ length: count }, (_, index): Spot => {
      const { x, y } = between(from, to, (index + 1) / (count + 1));
      const push = (share(index, draft, salt) - 0.5) * 0.3 * Math.min(length, 2 * BEND_KM);
      return { x: x + aside.x * push, y: y + aside.y * push };
    }),
  );
  const wet = (draft: readonly Spot[]) => curveThrough([from, ...draft, to]).filter(isInRiver).length;
  return drafts.reduce((best, draft) => (wet(draft) < wet(best) ? draft : best));
}

/** Every motorway in pieces that nothing interrupts, and the rings around the largest towns. */
export function buildMotorways(): Motorway[] {
  const { spotOf } = theGround();
  const exits = new Map([...new Set(MOTORWAYS.flatMap(([, ...ids]) => ids))].map((id) => [id, exitsOf(townOf(id))]));
  const rings = [...exits].flatMap(([id, corners]): Motorway[] => {
    if (corners.length === 1) return [];
    const stops = corners.map((exit) => ({ spot: spotOf(exit), exit }));
    const name = MOTORWAYS.find((line) => line.includes(id))?.[0] ?? "";
    return stops[0] ? [{ name, stops: [...stops, stops[0]] }] : [];
  });

  const lines = MOTORWAYS.flatMap(([name = "", ...ids], line) => {
    const pieces: Motorway["stops"][] = [];
    for (const [index, id] of ids.slice(1).entries()) {
      const [from, to] = [ids[index] ?? id, id];
      const start = nearestTo(spotAt(townOf(to)), exits.get(from) ?? []);
      const end = nearestTo(spotAt(townOf(from)), exits.get(to) ?? []);
      const piece = pieces.at(-1);
      const isNew = piece?.at(-1)?.exit !== start;
      const stops = isNew ? [{ spot: spotOf(start), exit: start }] : piece;
      if (isNew) pieces.push(stops);
      stops.push(...bends(spotOf(start), spotOf(end), line * 100 + index).map((spot) => ({ spot })));
      stops.push({ spot: spotOf(end), exit: end });
    }
    return pieces.map((stops) => ({ name, stops }));
  });
  return [...rings, ...lines];
}
