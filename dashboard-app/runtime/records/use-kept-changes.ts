import { useState } from "react";
import { registerSessionCache } from "../session-state/session-clean-up";

const kept = new Map<string, { changes: unknown; isChanged: boolean }>();
registerSessionCache(() => kept.clear());

/** Whether anything waits for somebody to come back to it. */
export const hasKeptChanges = (): boolean => [...kept.values()].some(({ isChanged }) => isChanged);

/** Notes what goes on without its screen, such as a message that waits for the line, and would be lost with the page. */
export function noteKeptChanges(key: string, isKept: boolean): void {
  if (isKept) kept.set(key, { changes: undefined, isChanged: true });
  else kept.delete(key);
}

/**
 * What somebody has changed but not saved. With a `key` it outlives its screen, so that a look at another section costs nobody
 * his work. A screen for another record needs another `key`, and a React key of its own.
 */
export function useKeptChanges<Changes>(
  key: string | undefined,
  none: Changes,
  isChanged: (changes: Changes) => boolean = () => true,
): [Changes, (changes: Changes) => void] {
  const [changes, setChanges] = useState(() => {
    const held = key === undefined ? undefined : kept.get(key);
    return held ? (held.changes as Changes) : none;
  });
  return [
    changes,
    (next) => {
      if (key && next !== none) kept.set(key, { changes: next, isChanged: isChanged(next) });
      else if (key) kept.delete(key);
      setChanges(() => next);
    },
  ];
}
