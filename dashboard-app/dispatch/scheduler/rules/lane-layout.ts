import type { TimeSpan } from "./scheduler-time";
import { MINUTE_MS, STEP_MINUTES } from "./scheduler-time";

/** The row of each span within its lane: spans that would cover each other lie below one another. */
export function packSpans(spans: readonly TimeSpan[]): { rowOf: Map<string, number>; rowCount: number } {
  const rowOf = new Map<string, number>();
  const rowEnds: number[] = [];
  for (const { id, startMs, endMs } of [...spans].sort((a, b) => a.startMs - b.startMs)) {
    const free = rowEnds.findIndex((end) => end <= startMs);
    const row = free === -1 ? rowEnds.length : free;
    rowEnds[row] = Math.max(endMs, startMs + STEP_MINUTES * MINUTE_MS);
    rowOf.set(id, row);
  }
  return { rowOf, rowCount: Math.max(1, rowEnds.length) };
}

/** For each span the others that take the same person at the same time. */
export function spanOverlaps(spans: readonly TimeSpan[]): Map<string, string[]> {
  return new Map(
    spans.flatMap((span) => {
      const others = spans.filter(
        ({ id, startMs, endMs }) => id !== span.id && startMs < span.endMs && endMs > span.startMs,
      );
      return others.length > 0 ? [[span.id, others.map(({ id }) => id)] as const] : [];
    }),
  );
}

export const plannedMinutes = (spans: readonly TimeSpan[]): number =>
  spans.reduce((sum, { startMs, endMs }) => sum + (endMs - startMs) / MINUTE_MS, 0);
