import type { OrderStop, StopType } from "./order-stop";

type OrderedStop = Pick<OrderStop, "id" | "type" | "activity">;

/** The stops in the order of the ids, or null unless these name every stop exactly once. */
export function resolveStopOrder<Stop extends { id: string }>(
  stops: readonly Stop[],
  ids: readonly string[],
): Stop[] | null {
  const byId = new Map(stops.map((stop) => [stop.id, stop]));
  if (byId.size !== stops.length || ids.length !== stops.length || new Set(ids).size !== ids.length) return null;
  const ordered = ids.flatMap((id) => byId.get(id) ?? []);
  return ordered.length === stops.length ? ordered : null;
}

/** Moves the stops. The first is then the pickup and the last the drop-off, whatever they were before. */
export function applyStopOrder<Stop extends OrderedStop>(
  stops: readonly Stop[],
  ids: readonly string[],
): Stop[] | null {
  const ordered = resolveStopOrder(stops, ids);
  return (
    ordered?.map((stop, index) => {
      const type: StopType = index === 0 ? "pickup" : index === ordered.length - 1 ? "dropoff" : "stop";
      if (stop.type === type) return stop;
      const { activity: _, ...moved } = stop;
      return { ...moved, type } as Stop;
    }) ?? null
  );
}

/** Whether a new list only moves the stops of the old one. */
export function isPureStopReorder(previous: readonly { id: string }[], next: readonly { id: string }[]): boolean {
  const ids = next.map((stop) => stop.id);
  return previous.some((stop, index) => stop.id !== ids[index]) && resolveStopOrder(previous, ids) !== null;
}
