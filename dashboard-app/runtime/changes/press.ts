import { doubleClickSince } from "#ui/foundation";
import { keyOf } from "./key-of";

/** One press is one change: the same asked for again while it is on its way, or by a double click, is the same change. */
export function createPress() {
  const running = new Map<string, Promise<unknown>>();
  let last: { key: string; answer: Promise<unknown>; at: number } | undefined;

  return function press<Answer>(variables: unknown, start: () => Promise<Answer>): Promise<Answer> {
    const key = keyOf(variables);
    // An answer from before the double click is an earlier one: this press tries again.
    const isRepeated = last?.key === key && last.at >= (doubleClickSince() ?? Number.POSITIVE_INFINITY);
    const same = running.get(key) ?? (isRepeated ? last?.answer : undefined);
    if (same) return same as Promise<Answer>;
    const answer = start().finally(() => running.delete(key));
    running.set(key, answer);
    last = { key, answer, at: performance.now() };
    return answer;
  };
}
