import { isSecondClick } from "#ui/foundation";
import { keyOf } from "./key-of";

/** One press is one change: the same asked for again while it is on its way, or by a double click, is the same change. */
export function createPress() {
  const running = new Map<string, Promise<unknown>>();
  let last: { key: string; answer: Promise<unknown> } | undefined;

  return function press<Answer>(variables: unknown, start: () => Promise<Answer>): Promise<Answer> {
    const key = keyOf(variables);
    const same = running.get(key) ?? (last?.key === key && isSecondClick() ? last.answer : undefined);
    if (same) return same as Promise<Answer>;
    const answer = start().finally(() => running.delete(key));
    running.set(key, answer);
    last = { key, answer };
    return answer;
  };
}
