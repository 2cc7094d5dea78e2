import { FIRST_FIELD_CORNER } from "../map-frame/ground";
import { between, distance, type Spot } from "../map-frame/plane";
import { cornerNear, spotAt, theGround } from "./ground";
import { quickestWay, type Step } from "./quickest-way";
import { TOWNS, type Town } from "./towns";
import { isOnLand, isWet } from "./water";

const NEIGHBOUR_TOWNS = 3;
/** Bridges are dear, and whoever can use a road that is there already builds none of his own. */
const BRIDGE = 8;
const SHARED = 0.55;
/** Above 1, the straight way is good enough, and found much sooner. */
const HASTE = 1.3;

/** Where the sides of fields end at a town: at its nearest street, and from there back again. */
function townGates(): Map<number, number[]> {
  const { streets, fields, isBuilt, spotOf } = theGround();
  const gates = new Map<number, number[]>();
  const join = (one: number, other: number) => gates.set(one, [...(gates.get(one) ?? []), other]);
  const seen = new Set<number>();
  for (const town of TOWNS) {
    const [{ x, y }, reach] = [spotAt(town), town.radiusKm + 3];
    const blocks = fields.blocksIn({ x: x - reach, y: y - reach }, { x: x + reach, y: y + reach });
    for (const corner of blocks.flatMap(fields.cornersOf)) {
      const outside = corner + FIRST_FIELD_CORNER;
      if (seen.has(corner) || isBuilt(spotOf(outside))) continue;
      seen.add(corner);
      for (const neighbour of fields.neighboursOf(corner)) {
        const inside = spotOf(neighbour + FIRST_FIELD_CORNER);
        if (!isBuilt(inside)) continue;
        const steps = [0.2, 0.4, 0.6, 0.8].map((share) => between(spotOf(outside), inside, share));
        const gate = streets.nearestCorner(steps.find(isBuilt) ?? inside);
        join(outside, gate);
        join(gate, outside);
      }
    }
  }
  return gates;
}

type Side = Step & { isRoad: boolean };
type Corner = { spot: Spot; isFree: boolean; sides?: Side[] };

/** Where roads can be built: along streets and the sides of fields. */
function createSites() {
  const { streets, fields, isBuilt, isStreetCorner, spotOf } = theGround();
  const gates = townGates();
  const corners = new Map<number, Corner>();
  const cornerAt = (id: number): Corner => {
    const known = corners.get(id);
    if (known) return known;
    const spot = spotOf(id);
    const isFree = id < FIRST_FIELD_CORNER ? isStreetCorner(id) : !isBuilt(spot) && isOnLand(spot);
    const corner = { spot, isFree };
    corners.set(id, corner);
    return corner;
  };
  const neighboursOf = (id: number) =>
    id < FIRST_FIELD_CORNER
      ? streets.neighboursOf(id)
      : fields.neighboursOf(id - FIRST_FIELD_CORNER).map((neighbour) => neighbour + FIRST_FIELD_CORNER);
  const sidesOf = (id: number): Side[] => {
    const corner = cornerAt(id);
    corner.sides ??= [...neighboursOf(id), ...(gates.get(id) ?? [])].flatMap((to): Side[] => {
      const { spot, isFree } = cornerAt(to);
      const cost = distance(corner.spot, spot) * (isWet(corner.spot, spot) ? BRIDGE : 1);
      return isFree ? [{ to, cost, isRoad: false }] : [];
    });
    return corner.sides;
  };
  return { spotAt: (id: number) => cornerAt(id).spot, sidesOf };
}

/**
 * The larger roads, as the corners that they run along: from each town to its nearest neighbours, and to where its
 * motorways can be reached.
 */
export function buildCountryRoads(exits: readonly number[]): number[][] {
  const sites = createSites();
  const roads: number[][] = [];
  const build = (from: number, to: number) => {
    const goal = sites.spotAt(to);
    const way = quickestWay(from, to, {
      stepsFrom: sites.sidesOf,
      restFrom: (corner) => distance(sites.spotAt(corner), goal) * HASTE,
    });
    let wasNew = false;
    for (const [index, corner] of way?.entries() ?? []) {
      const last = way?.[index - 1];
      if (last === undefined) continue;
      const there = sites.sidesOf(last).filter((side) => side.to === corner);
      const back = sites.sidesOf(corner).filter((side) => side.to === last);
      const isNew = [...there, ...back].every(({ isRoad }) => !isRoad);
      if (isNew && wasNew) roads.at(-1)?.push(corner);
      else if (isNew) roads.push([last, corner]);
      if (isNew)
        for (const side of [...there, ...back]) Object.assign(side, { isRoad: true, cost: side.cost * SHARED });
      wasNew = isNew;
    }
  };

  const wishes = new Map<string, { from: Town; to: Town; length: number }>();
  for (const town of TOWNS) {
    const others = TOWNS.map((to) => ({ from: town, to, length: distance(spotAt(town), spotAt(to)) }));
    others.sort((one, other) => one.length - other.length);
    // The first is the town itself.
    for (const wish of others.slice(1, NEIGHBOUR_TOWNS + 1)) wishes.set([town.id, wish.to.id].sort().join(" "), wish);
  }
  // Short ones first, so that the long ones can use them.
  for (const { from, to } of [...wishes.values()].sort((one, other) => one.length - other.length)) {
    build(cornerNear(spotAt(from)), cornerNear(spotAt(to)));
  }
  for (const exit of exits) {
    const away = (town: Town) => distance(spotAt(town), sites.spotAt(exit)) - town.radiusKm;
    build(exit, cornerNear(spotAt(TOWNS.reduce((best, town) => (away(town) < away(best) ? town : best)))));
  }
  return roads;
}
