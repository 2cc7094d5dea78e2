/*
 * Builds a graph of junctions joined by steps that cost minutes, which wayBetween hands to
 * quickestWay. Streets go in first, then motorways, then the country roads that start from the
 * motorway exits; at the end whatever can't be reached from the first town is dropped. Corner
 * numbers are shared by all three kinds, so a van changes from one to another wherever they have a
 * corner in common. The finished net is kept in the module and serves every later call.
 */
import { CURVE_STEPS, curveThrough, distance, type Spot } from "../map-frame/plane";
import { buildCountryRoads } from "./country-roads";
import { cornerNear, spotAt, theGround } from "./ground";
import { buildMotorways, type Motorway } from "./motorways";
import type { Step } from "./quickest-way";
import { TOWNS, type Town } from "./towns";
import { isWet } from "./water";

/** How many minutes a kilometre takes. */
const PACE = { street: 2.4, road: 1.1, motorway: 0.6 };
/** Spots of motorways are told from corners by their numbers. */
const FIRST_MOTORWAY_SPOT = 2 ** 30;

type Junction = { spot: Spot; steps: Step[] };

export type RoadNet = {
  motorways: readonly Motorway[];
  /** The larger roads, as the corners that they run along. */
  roads: readonly number[][];
  /**
   * Keys below FIRST_MOTORWAY_SPOT are corners of the ground, the others are spots along a
   * motorway. Steps stand at both ends, so each way can be driven in either direction.
   */
  junctions: ReadonlyMap<number, Junction>;
  /** Minutes between two spots on the best of roads. */
  leastMinutes: (one: Spot, other: Spot) => number;
  /** Where a road begins that is nearest to a spot. */
  nearest: (spot: Spot) => number;
};

let net: RoadNet | undefined;

/** All that the map shows as a road, and that can be driven on. */
export function theRoads(): RoadNet {
  net ??= buildNet();
  return net;
}

function buildNet(): RoadNet {
  const { streets, built, spotOf } = theGround();
  const junctions = new Map<number, Junction>();
  // The spot given first for a number stays. An exit that already is a street corner therefore
  // keeps its place, whatever the motorway's curve says.
  const junctionAt = (id: number, spot: Spot) => {
    const junction = junctions.get(id) ?? { spot, steps: [] };
    junctions.set(id, junction);
    return junction;
  };
  // Two junctions can be joined more than once, and then the cheaper cost stays: 2 km take 4.8
  // minutes as a street, but 2.2 once a road runs along the same corners. Motorways must pass
  // their spots, because spotOf is meant for corners and their own numbers are none.
  const join = (one: number, other: number, pace: number, spots = [spotOf(one), spotOf(other)]) => {
    const [from, to] = [junctionAt(one, spots[0] as Spot), junctionAt(other, spots[1] as Spot)];
    const cost = distance(from.spot, to.spot) * pace;
    for (const [{ steps }, end] of [
      [from, other],
      [to, one],
    ] as const) {
      const known = steps.find((step) => step.to === end);
      if (known) known.cost = Math.min(known.cost, cost);
      else steps.push({ to: end, cost });
    }
  };

  for (const block of built) {
    const corners = streets.cornersOf(block);
    for (const [index, corner] of corners.entries()) {
      // The remainder closes the ring: after the last corner comes the first again.
      const next = corners[(index + 1) % corners.length] ?? corner;
      // Its neighbour block has the same side.
      if (junctions.get(corner)?.steps.some(({ to }) => to === next)) continue;
      if (!isWet(spotOf(corner), spotOf(next))) join(corner, next, PACE.street);
    }
  }

  const motorways = buildMotorways();
  let spotCount = 0;
  for (const { stops } of motorways) {
    const path = curveThrough(stops.map(({ spot }) => spot));
    const ids = path.map((_, index) => {
      // Every CURVE_STEPS-th spot of the curve is a stop. If it has an exit, it takes that
      // corner's number, which ties the motorway to the streets. The other spots get fresh numbers
      // from a count that runs on over all motorways, so no two share one.
      const exit = index % CURVE_STEPS === 0 ? stops[index / CURVE_STEPS]?.exit : undefined;
      return exit ?? FIRST_MOTORWAY_SPOT + spotCount++;
    });
    for (const [index, id] of ids.entries()) {
      const [last, from, to] = [ids[index - 1], path[index - 1], path[index]];
      if (last !== undefined && from && to) join(last, id, PACE.motorway, [from, to]);
    }
  }

  const exits = new Set(motorways.flatMap(({ stops }) => stops.flatMap(({ exit }) => exit ?? [])));
  const roads = buildCountryRoads([...exits]);
  for (const road of roads) {
    for (const [index, corner] of road.entries()) {
      const last = road[index - 1];
      if (last !== undefined) join(last, corner, PACE.road);
    }
  }

  // Some streets lead nowhere, as on an island.
  const reached = new Set([cornerNear(spotAt(TOWNS[0] as Town))]);
  // A Set that grows while it is walked also visits what was added, so this one loop spreads
  // through all connected junctions. Since steps run both ways, no junction that stays has a step
  // to one that is deleted.
  for (const id of reached) for (const { to } of junctions.get(id)?.steps ?? []) reached.add(to);
  for (const id of junctions.keys()) if (!reached.has(id)) junctions.delete(id);

  return {
    motorways,
    roads,
    junctions,
    // No step is faster than the motorway pace, so the straight line at that pace never exceeds
    // the real cost: 10 km give 6 minutes. A quicker kind of road in PACE would have to be used
    // here too, or quickestWay could miss the cheapest way.
    leastMinutes: (one, other) => distance(one, other) * PACE.motorway,
    nearest: (spot) => {
      let [nearest, least] = [0, Number.POSITIVE_INFINITY];
      for (const [id, junction] of junctions) {
        // Spots in the middle of a motorway count as endlessly far away, so a way begins and ends
        // at a corner. Exits have corner numbers and do qualify.
        const away = id < FIRST_MOTORWAY_SPOT ? distance(junction.spot, spot) : Number.POSITIVE_INFINITY;
        if (away < least) [nearest, least] = [id, away];
      }
      return nearest;
    },
  };
}
