import { useState } from "react";
import { registerSessionCache } from "#app/runtime";

const kept = new Map<string, unknown>();
registerSessionCache(() => kept.clear());

/**
 * What somebody has changed but not saved. It outlives its screen, so that a look at another section costs nobody his work.
 * A screen for another record needs another `key`, and a React key of its own.
 */
export function useKeptChanges<Changes>(key: string, none: Changes): [Changes, (changes: Changes) => void] {
  const [changes, setChanges] = useState(() => (kept.has(key) ? (kept.get(key) as Changes) : none));
  return [
    changes,
    (next) => {
      if (next === none) kept.delete(key);
      else kept.set(key, next);
      setChanges(() => next);
    },
  ];
}
