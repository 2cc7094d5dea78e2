/** Chance that falls the same way at every start. */
export type Random = {
  /** From 0 up to, but not including, 1. */
  next: () => number;
  /** A whole number; both ends belong to it. */
  int: (from: number, to: number) => number;
  pick: <Entry>(entries: readonly Entry[]) => Entry;
  chance: (share: number) => boolean;
  uuid: () => string;
};

export function createRandom(seed: number): Random {
  let state = seed;
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  const hex = (digits: number) => Array.from({ length: digits }, () => Math.floor(next() * 16).toString(16)).join("");
  return {
    next,
    int: (from, to) => from + Math.floor(next() * (to - from + 1)),
    pick: <Entry>(entries: readonly Entry[]) => entries[Math.floor(next() * entries.length)] as Entry,
    chance: (share) => next() < share,
    uuid: () => `${hex(8)}-${hex(4)}-4${hex(3)}-a${hex(3)}-${hex(12)}`,
  };
}
