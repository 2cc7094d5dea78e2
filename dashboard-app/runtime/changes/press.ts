import { doubleClickSince } from "#ui/foundation";
import { keyOf } from "./key-of";

/** As long as this, somebody may still press for what stood there before. */
const MOVED_MS = 1_000;

/**
 * One press is one change: the same asked for again while it is on its way, or by a double click, is the same change. So is one
 * with the next record, which has just slid under the pointer where `movesList` names what leaves its list.
 */
export function createPress<Variables>(movesList?: (variables: Variables) => string) {
  const running = new Map<string, Promise<unknown>>();
  let last: { key: string; record: string | undefined; answer: Promise<unknown>; at: number } | undefined;
  let endedAt = Number.NEGATIVE_INFINITY;

  return function press<Answer>(
    variables: Variables,
    start: () => Promise<Answer>,
    onHeldBack?: () => void,
  ): Promise<Answer> {
    const key = keyOf(variables);
    const record = movesList?.(variables);
    // An answer from before the double click is an earlier one: this press tries again.
    const isRepeated = last?.key === key && last.at >= (doubleClickSince() ?? Number.POSITIVE_INFINITY);
    const same = running.get(key) ?? (isRepeated ? last?.answer : undefined);
    if (same) return same as Promise<Answer>;
    if (last && last.record !== record && performance.now() - endedAt < MOVED_MS) {
      onHeldBack?.();
      return last.answer as Promise<Answer>;
    }
    const answer = start().finally(() => {
      running.delete(key);
      endedAt = performance.now();
    });
    running.set(key, answer);
    last = { key, record, answer, at: performance.now() };
    return answer;
  };
}
