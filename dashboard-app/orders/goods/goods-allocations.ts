import { formatMilliQuantity, parseMilliQuantity } from "./milli-quantity";

/** Goods of an order that are split over its stops. Without a quantity they move as a whole. */
export type AllocationLine = { key: string; expectedMilli: bigint; description: string; unit: string };

export type AllocationWaypoint = {
  key: string;
  /** Position in the route; the pickup has 0. */
  index: number;
  activity: "load" | "unload";
  /** The driver has already been there. */
  locked: boolean;
};

/** What is typed, by line and waypoint: a quantity as machines write it, or `whole` for a line that moves as a whole. */
export type GoodsAllocationDraft = Record<string, Record<string, string>>;

export type AllocationEntry = { line: string; waypoint: string; quantityMilli: bigint };

export type AllocationIssue =
  | { code: "QUANTITY_INVALID" | "UNLOAD_BEFORE_LOAD"; line: string; waypoint: string }
  | { code: "OVER_ALLOCATED" | "UNDER_ALLOCATED"; line: string; loaded: bigint }
  | { code: "UNBALANCED"; line: string; loaded: bigint; unloaded: bigint }
  | { code: "LINE_UNALLOCATED" | "WHOLE_LINE_SPLIT"; line: string };

export const WHOLE_LINE = "whole";

export function parseAllocationDraft(lines: readonly AllocationLine[], draft: GoodsAllocationDraft) {
  const entries: AllocationEntry[] = [];
  const unreadable: AllocationIssue[] = [];
  for (const { key: line, expectedMilli } of lines) {
    for (const [waypoint, text] of Object.entries(draft[line] ?? {})) {
      const typed = text.trim();
      if (!typed) continue;
      if (expectedMilli === 0n) {
        if (typed === WHOLE_LINE) entries.push({ line, waypoint, quantityMilli: 0n });
        continue;
      }
      const quantityMilli = parseMilliQuantity(typed);
      if (quantityMilli === null) unreadable.push({ code: "QUANTITY_INVALID", line, waypoint });
      else if (quantityMilli > 0n) entries.push({ line, waypoint, quantityMilli });
    }
  }
  return { entries, unreadable };
}

/** What does not add up, at most one thing for each line. No entries at all mean that everything goes the whole way. */
export function validateGoodsAllocations(
  lines: readonly AllocationLine[],
  waypoints: readonly AllocationWaypoint[],
  entries: readonly AllocationEntry[],
): AllocationIssue[] {
  return entries.length === 0 ? [] : lines.flatMap((line) => lineIssue(line, waypoints, entries) ?? []);
}

function lineIssue(
  { key: line, expectedMilli }: AllocationLine,
  waypoints: readonly AllocationWaypoint[],
  entries: readonly AllocationEntry[],
): AllocationIssue | undefined {
  const isWhole = expectedMilli === 0n;
  const steps = waypoints
    .toSorted((a, b) => a.index - b.index)
    .flatMap(({ key, activity }) =>
      entries
        .filter((entry) => entry.line === line && entry.waypoint === key)
        .map(({ quantityMilli }) => ({ waypoint: key, isLoad: activity === "load", quantityMilli })),
    );
  const totalLoaded = steps.reduce((sum, step) => sum + (step.isLoad ? step.quantityMilli : 0n), 0n);
  let [loads, unloads, loaded, unloaded] = [0, 0, 0n, 0n];
  for (const { waypoint, isLoad, quantityMilli } of steps) {
    if (isLoad) {
      loads += 1;
      loaded += quantityMilli;
    } else {
      unloads += 1;
      unloaded += quantityMilli;
      // What is never loaded at all is missing at the end, not too early here.
      const isTooEarly = isWhole ? loads === 0 : unloaded > loaded && unloaded <= totalLoaded;
      if (isTooEarly) return { code: "UNLOAD_BEFORE_LOAD", line, waypoint };
    }
    if (!isWhole && loaded > expectedMilli) return { code: "OVER_ALLOCATED", line, loaded };
  }
  if (loads === 0 && unloads === 0) return { code: "LINE_UNALLOCATED", line };
  if (isWhole) return loads === 1 && unloads === 1 ? undefined : { code: "WHOLE_LINE_SPLIT", line };
  if (loaded !== unloaded) return { code: "UNBALANCED", line, loaded, unloaded };
  return loaded < expectedMilli ? { code: "UNDER_ALLOCATED", line, loaded } : undefined;
}

/** What is wrong with a split as it is typed. While something cannot be read, nothing else is said. */
export function goodsAllocationIssues(
  lines: readonly AllocationLine[],
  waypoints: readonly AllocationWaypoint[],
  draft: GoodsAllocationDraft,
): AllocationIssue[] {
  const { entries, unreadable } = parseAllocationDraft(lines, draft);
  return unreadable.length > 0 ? unreadable : validateGoodsAllocations(lines, waypoints, entries);
}

/** What the editor begins with: the stored split; lines without one go the whole way. */
export function initialAllocationDraft(
  lines: readonly AllocationLine[],
  waypoints: readonly AllocationWaypoint[],
  stored: readonly AllocationEntry[],
): GoodsAllocationDraft {
  const textOf = (milli: bigint) => (milli > 0n ? formatMilliQuantity(milli) : WHOLE_LINE);
  return Object.fromEntries(
    lines.map(({ key, expectedMilli }) => {
      const known = stored.filter(({ line }) => line === key);
      const texts =
        known.length > 0
          ? known.map(({ waypoint, quantityMilli }) => [
              waypoint,
              expectedMilli > 0n ? textOf(quantityMilli) : WHOLE_LINE,
            ])
          : routeEnds(waypoints).map((waypoint) => [waypoint, textOf(expectedMilli)]);
      return [key, Object.fromEntries(texts)];
    }),
  );
}

const routeEnds = (waypoints: readonly AllocationWaypoint[]) =>
  [waypoints[0], waypoints.at(-1)].flatMap((waypoint) => waypoint?.key ?? []);

/** Whether a split says no more than that everything goes from the pickup to the drop-off. */
export function isDefaultAllocation(
  lines: readonly AllocationLine[],
  waypoints: readonly AllocationWaypoint[],
  entries: readonly AllocationEntry[],
): boolean {
  const wholeWay = lines.flatMap(({ key, expectedMilli }) =>
    routeEnds(waypoints).map((waypoint) => ({ line: key, waypoint, quantityMilli: expectedMilli })),
  );
  return isSameAllocation(entries, wholeWay);
}

export function isSameAllocation(one: readonly AllocationEntry[], other: readonly AllocationEntry[]): boolean {
  const named = ({ line, waypoint, quantityMilli }: AllocationEntry) => `${line}|${waypoint}|${quantityMilli}`;
  const others = new Set(other.map(named));
  return one.length === other.length && one.every((entry) => others.has(named(entry)));
}
