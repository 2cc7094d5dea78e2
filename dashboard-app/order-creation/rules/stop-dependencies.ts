import { draftStopActivity, type OrderStop } from "./order-stop";

/** Two stops of which the first has to be served earlier. */
export type StopDependency = { before: string; after: string };

/** The order that the user arranged by hand, brought up to date: new stops stand behind their neighbour in the list. */
export function mergeDefinedStopOrder(definedIds: readonly string[], currentIds: readonly string[]): string[] {
  const merged = definedIds.filter((id) => currentIds.includes(id));
  currentIds.forEach((id, index) => {
    if (merged.includes(id)) return;
    const previous = currentIds[index - 1];
    merged.splice(previous === undefined ? 0 : merged.indexOf(previous) + 1, 0, id);
  });
  return merged;
}

/** Goods are loaded before they are unloaded: each loading stop comes before every unloading stop behind it. */
export function buildStopDependencies(entries: readonly { id: string; loads: boolean }[]): StopDependency[] {
  return entries.flatMap((entry, index) =>
    entry.loads
      ? entries
          .slice(index + 1)
          .filter((later) => !later.loads)
          .map((later) => ({ before: entry.id, after: later.id }))
      : [],
  );
}

/**
 * What an optimised route has to respect. It follows the order that the user meant, not one that optimisation chose.
 * `activities`: intermediate stops may load too.
 */
export function stopDependenciesFor(
  stops: readonly Pick<OrderStop, "id" | "type" | "activity">[],
  definedStopOrder: readonly string[] | undefined,
  { activities }: { activities: boolean },
): StopDependency[] {
  const currentIds = stops.map((stop) => stop.id);
  const arranged = definedStopOrder ? mergeDefinedStopOrder(definedStopOrder, currentIds) : currentIds;
  return buildStopDependencies(
    arranged.flatMap((id) => {
      const stop = stops.find((candidate) => candidate.id === id);
      if (!stop) return [];
      return { id, loads: activities ? draftStopActivity(stop) === "load" : stop.type === "pickup" };
    }),
  );
}

/**
 * The dependency that an order of stops breaks first on its way. For lists of stops that say why a stop can't go where
 * it was dragged.
 * @public
 */
export function firstViolatedStopDependency(
  orderIds: readonly string[],
  dependencies: readonly StopDependency[],
): StopDependency | undefined {
  let first: { dependency: StopDependency; position: number } | undefined;
  for (const dependency of dependencies) {
    const position = orderIds.indexOf(dependency.after);
    const isBroken = position >= 0 && orderIds.indexOf(dependency.before) > position;
    if (isBroken && position < (first?.position ?? Number.POSITIVE_INFINITY)) first = { dependency, position };
  }
  return first?.dependency;
}

/** Dependencies as requests carry them: by position in the route, the pickup being 0. */
export function toStopDependencyIndexes(
  dependencies: readonly StopDependency[],
  stopIds: readonly string[],
): { beforeIndex: number; afterIndex: number }[] {
  return dependencies
    .map(({ before, after }) => ({ beforeIndex: stopIds.indexOf(before), afterIndex: stopIds.indexOf(after) }))
    .filter(({ beforeIndex, afterIndex }) => beforeIndex >= 0 && afterIndex >= 0);
}
