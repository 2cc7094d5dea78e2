import { doubleClickSince } from "#ui/foundation";
import { keyOf } from "./key-of";

/** As long as this, somebody may still press for what stood there before. */
const MOVED_MS = 1_000;

/**
 * One press is one change: the same asked for again while it is on its way, or by a double click, is the same change. With
 * `movesList`, so is the next record that has just slid under the pointer.
 */
export function createPress(movesList = false) {
  const running = new Map<string, Promise<unknown>>();
  let last: { key: string; answer: Promise<unknown>; at: number } | undefined;
  let endedAt = Number.NEGATIVE_INFINITY;

  return function press<Answer>(variables: unknown, start: () => Promise<Answer>): Promise<Answer> {
    const key = keyOf(variables);
    // An answer from before the double click is an earlier one: this press tries again.
    const isRepeated = last?.key === key && last.at >= (doubleClickSince() ?? Number.POSITIVE_INFINITY);
    const hasSlid = movesList && last?.key !== key && performance.now() - endedAt < MOVED_MS;
    const same = running.get(key) ?? (isRepeated || hasSlid ? last?.answer : undefined);
    if (same) return same as Promise<Answer>;
    const answer = start().finally(() => {
      running.delete(key);
      endedAt = performance.now();
    });
    running.set(key, answer);
    last = { key, answer, at: performance.now() };
    return answer;
  };
}
