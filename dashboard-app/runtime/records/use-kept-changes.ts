import { useState } from "react";
import { registerSessionCache } from "../session-state/session-clean-up";

const kept = new Map<string, unknown>();
registerSessionCache(() => kept.clear());

/**
 * What somebody has changed but not saved. With a `key` it outlives its screen, so that a look at another section costs nobody
 * his work. A screen for another record needs another `key`, and a React key of its own.
 */
export function useKeptChanges<Changes>(key: string | undefined, none: Changes): [Changes, (changes: Changes) => void] {
  const [changes, setChanges] = useState(() => (key && kept.has(key) ? (kept.get(key) as Changes) : none));
  return [
    changes,
    (next) => {
      if (key && next !== none) kept.set(key, next);
      else if (key) kept.delete(key);
      setChanges(() => next);
    },
  ];
}
